village_texts = { arrival = "arrives in the village" }
