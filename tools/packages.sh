# What building the client takes, for run.sh and test.sh.
packages=(g++ cmake ninja-build pkg-config ca-certificates
    libluajit-5.1-dev lua-cjson-dev lua-socket-dev
    libcurl4-openssl-dev libssl-dev libboost-dev libbrotli-dev liblzma-dev
    libfmt-dev nlohmann-json3-dev libpng-dev libjpeg-dev libsndfile1-dev)
