#pragma once

#include "Serialization/Archive.h"

/**
 * Parameter of serialization functions that support formats with named fields. No such format exists here, so slots and records
 * only give access to the underlying archive.
 */
class FStructuredArchiveRecord
{
public:
	explicit FStructuredArchiveRecord(FArchive& archive) : Archive(&archive) {}
	FArchive& GetUnderlyingArchive() const { return *Archive; }

private:
	FArchive* Archive;
};

class FStructuredArchiveSlot
{
public:
	explicit FStructuredArchiveSlot(FArchive& archive) : Archive(&archive) {}
	FArchive& GetUnderlyingArchive() const { return *Archive; }
	FStructuredArchiveRecord EnterRecord() const { return FStructuredArchiveRecord(*Archive); }

private:
	FArchive* Archive;
};

class FStructuredArchive
{
public:
	using FRecord = FStructuredArchiveRecord;
	using FSlot = FStructuredArchiveSlot;

	explicit FStructuredArchive(FArchive& archive) : Archive(archive) {}
	FSlot Open() { return FSlot(Archive); }

private:
	FArchive& Archive;
};
