-- Configuration scripts run as soon as their pack is here.
cfg_items = {
    { name = "sword", level = 1 },
    { name = "shield", level = 5 },
}
