#include "engine/Device.h"

#include <malloc.h>
#include <unistd.h>

#include <fstream>

namespace engine {

int64_t ReservedMemory() {
    int64_t size = 0, resident = 0;  // in pages
    std::ifstream("/proc/self/statm") >> size >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

int64_t HeapMemory() {
    const auto info = mallinfo2();
    return int64_t(info.uordblks + info.hblkhd);  // large blocks are mapped apart
}

}  // namespace engine
