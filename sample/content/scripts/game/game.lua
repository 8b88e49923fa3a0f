print_log(game_texts.ready, #cfg_items)
