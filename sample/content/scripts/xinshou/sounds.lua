-- What is heard: music that belongs to the place, the hero's steps, and a bell that is far away.

local function play(path, is_loop, on_end, on_start)
    return WebGLWebAudio.PlayAudioClipInId(StringPool.LuaStringToId(path), is_loop, on_end, on_start)
end

function play_music_of(place)
    WebGLWebAudio.PlayBgm("music/" .. place)
    print_log("music of the", place)
end

play_music_of("village")

StartCoroutine(function()
    local steps = play("sounds/step", true, function() print_log("the hero stands still") end)
    WaitForSeconds(4)
    WebGLWebAudio.StopAudioClip(steps)
    play("sounds/bell", false, function() print_log("the bell is silent again") end,
        function() print_log("a bell rings far away") end)
    WaitForSeconds(10)
    play_music_of("valley")
end)
