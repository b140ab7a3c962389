#pragma once

#include "Serialization/Archive.h"

/**
 * What serialisers that name their fields are given. No format here would keep the names: a slot and a record lead to the
 * archive below, and the plain form does the work.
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
