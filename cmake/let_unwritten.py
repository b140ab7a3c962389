"""Lets a library load although bodies of its functions are still missing: calling one crashes, the rest works.

For the time in which areas of the engine stand half. Once everything is written, take this out together with its calls in
the CMakeLists.txt of Engine, Plugins and Source/Varnholt, python3 in packages.txt, and the early return in ReflectedTypes.cpp.
"""
import struct
import sys

with open(sys.argv[1], "r+b") as file:
    header = file.read(64)
    sections, = struct.unpack_from("<Q", header, 40)
    size, count = struct.unpack_from("<HH", header, 58)
    for index in range(count):
        file.seek(sections + index * size)
        kind, _, _, offset, length = struct.unpack_from("<IQQQQ", file.read(size), 4)
        if kind != 11:  # SHT_DYNSYM
            continue
        file.seek(offset)
        symbols = bytearray(file.read(length))
        for at in range(24, length, 24):
            info, section = symbols[at + 4], struct.unpack_from("<H", symbols, at + 6)[0]
            if section == 0 and info >> 4 == 1:  # undefined and global: now weak
                symbols[at + 4] = 2 << 4 | info & 15
        file.seek(offset)
        file.write(symbols)
