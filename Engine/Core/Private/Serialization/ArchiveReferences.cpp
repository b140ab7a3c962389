#include "Serialization/Archive.h"

// An archive that does not support objects writes no references, and does not change them when it reads.

// clang-format off
FArchive& FArchive::operator<<(UObject*& value) { return *this; }
FArchive& FArchive::operator<<(FObjectPtr& value) { return *this; }
FArchive& FArchive::operator<<(FWeakObjectPtr& value) { return *this; }
FArchive& FArchive::operator<<(FLazyObjectPtr& value) { return *this; }
FArchive& FArchive::operator<<(FSoftObjectPtr& value) { return *this; }
FArchive& FArchive::operator<<(FSoftObjectPath& value) { return *this; }
// clang-format on
