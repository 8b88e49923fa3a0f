# What building the client takes, for run.sh and test.sh: its packages, and options of Ninja.
packages=(g++ cmake ninja-build pkg-config ca-certificates
    libluajit-5.1-dev lua-cjson-dev lua-socket-dev
    libcurl4-openssl-dev libssl-dev libboost-dev libbrotli-dev liblzma-dev
    libfmt-dev nlohmann-json3-dev libpng-dev libjpeg-dev libsndfile1-dev)
# A first build takes minutes, so who sits before it sees how far it is.
progress=(--quiet)
if [ -t 1 ]; then progress=(); fi
