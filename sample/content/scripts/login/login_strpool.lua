-- Texts shared by the login scripts; runs as soon as its pack is here.
login_texts = { welcome = "welcome back, run" }
