#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/**
 * Writes bit after bit into memory of its own, which grows as needed.
 *
 * There is no position to return to: Tell() is -1.
 */
class ENGINE_API FBitWriter : public FArchive
{
public:
	/** What one container may claim in the memory of the other side. */
	static constexpr int64 MaxContainerBytes = 16 << 20;

	explicit FBitWriter(int64 initialBits = 0);

	void Serialize(void* data, int64 length) override { SerializeBits(data, length * 8); }
	/** The lowest bits of the first byte come first. */
	void SerializeBits(void* data, int64 lengthBits) override;
	/**
	 * From the lowest bit up, as long as a set bit could still belong to a number below the limit. A number at or above it goes as
	 * the one just below.
	 */
	void SerializeInt(uint32& value, uint32 max) override;
	void WriteBit(uint8 bit);

	/** Adds everything written here to another archive, bit by bit. */
	void AppendTo(FArchive& other) const;
	/** Takes back everything behind a position. The memory is kept. */
	void Truncate(int64 numBits);
	void Reset() { Truncate(0); }

	int64 GetNumBits() const { return NumBits; }
	int64 GetNumBytes() const { return (NumBits + 7) / 8; }
	const uint8* GetData() const { return Buffer.GetData(); }
	uint8* GetData() { return Buffer.GetData(); }
	/** The bits with zeros up to the end of the last byte. */
	const TArray<uint8>* GetBuffer() const { return &Buffer; }

	FString GetArchiveName() const override;

private:
	/** Room behind the last byte, since whole words are stored. */
	static constexpr int32 WordSlack = 9;

	/** Makes room for so many bits more. */
	bool Grow(int64 lengthBits);

	/** Holds GetNumBytes() bytes. Bits behind the last one are zero. */
	TArray<uint8> Buffer;
	int64 NumBits = 0;
};
