// The thread on which the connections to the game server do their work.
#pragma once

namespace boost::asio {
class io_context;
}

boost::asio::io_context& IoThread();  // starts it when it is first asked for
