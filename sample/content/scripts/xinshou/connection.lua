-- The connection to the game server. A message is its number, in two bytes, followed by its content as JSON; only the
-- order to enter a scene has a form of its own, since the client itself reads it, too.

local json = require("cjson")

-- The server answers each beat, so that its silence tells something.
TO_SERVER = { login = 1, beat = 2, arrived = 3, say = 4 }
FROM_SERVER = { hero = 101, come = 102, walk = 103, leave = 104, answer = 105, alive = 106, enter_scene = 1100 }

-- The client gives the answer only once, and as it came: anything may follow its JSON.
local PORT = tonumber(GameRoot.GetQueryContent():match('"game_port"%s*:%s*(%d+)'))
local BEAT = 0.2      -- seconds
local PATIENCE = 300  -- beats without a message; the client holds them back while a new scene's data comes
local AGAIN = 1       -- seconds until the next try

local client
local is_holding
local unanswered  -- beats
local handlers = { [FROM_SERVER.alive] = function() end }

-- One handler for each kind of message.
function on_message(id, handler) handlers[id] = handler end

function send(id, content)
    if client then client:SendMsg(string.char(id % 256, math.floor(id / 256)) .. json.encode(content)) end
end

-- Meanwhile messages wait, in their order; those of the current frame still come.
function hold_messages(is_held)
    is_holding = is_held
    if client then client:SetStopProcess(is_held) end
end

local function receive(message)
    unanswered = 0
    local id = message:byte(1) + 256 * message:byte(2)
    if id == FROM_SERVER.enter_scene then
        handlers[id](message:byte(5) + 256 * message:byte(6))
    else
        handlers[id](json.decode(message:sub(3)))
    end
end

-- A server that has fallen silent is as good as gone.
local function keep_beating(connection)
    unanswered = 0
    while client == connection do
        if unanswered == PATIENCE then return connection:Disconnect() end
        send(TO_SERVER.beat, {})
        if not is_holding then unanswered = unanswered + 1 end
        WaitForSeconds(BEAT)
    end
end

function log_in(name)
    local function again()
        client = nil
        WaitForSeconds(AGAIN)
        log_in(name)
    end
    local connection = WebGLSocketNetClient.CreateNetClient()
    client = connection
    WebGLSocketNetClient.ListenMessage(connection, receive)
    WebGLSocketNetClient.ListenDisconnect(connection, function()
        print_log("the game server is gone")
        StartCoroutine(again)
    end)
    connection:Connect("127.0.0.1", PORT, false, function(ok)
        print_log("connected to the game server:", ok)
        if not ok then return StartCoroutine(again) end
        connection:StartReceive()
        send(TO_SERVER.login, { name = name })
        StartCoroutine(keep_beating, connection)
    end)
end

function log_out()
    if not client then return end
    client:Clear()
    client:Disconnect()
    client = nil
end
