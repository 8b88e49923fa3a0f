game_texts = { ready = "the game is ready, items:" }
