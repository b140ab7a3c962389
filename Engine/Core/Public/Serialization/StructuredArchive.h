#pragma once

#include "Serialization/Archive.h"

/**
 * The form of serialisers that name their fields. There is no format here that would keep the names: a slot and a record
 * lead to the archive below, and the plain form does the work.
 */
class FStructuredArchive
{
public:
	class FRecord
	{
	public:
		explicit FRecord(FArchive& archive) : Archive(&archive) {}
		FArchive& GetUnderlyingArchive() const { return *Archive; }

	private:
		FArchive* Archive;
	};

	class FSlot
	{
	public:
		explicit FSlot(FArchive& archive) : Archive(&archive) {}
		FArchive& GetUnderlyingArchive() const { return *Archive; }
		FRecord EnterRecord() const { return FRecord(*Archive); }

	private:
		FArchive* Archive;
	};

	explicit FStructuredArchive(FArchive& archive) : Archive(archive) {}
	FSlot Open() { return FSlot(Archive); }

private:
	FArchive& Archive;
};
