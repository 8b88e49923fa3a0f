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

int64_t HeapMemory() { return int64_t(mallinfo2().uordblks); }

}  // namespace engine
