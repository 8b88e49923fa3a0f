village_texts = { arrival = "a hero arrives in the village:" }
