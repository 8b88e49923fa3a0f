-- Here already, but not while the client profiles.
require("cfg_items")

print_log(game_texts.ready, #cfg_items)
