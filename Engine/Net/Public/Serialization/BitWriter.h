#pragma once

#include "Containers/Array.h"
#include "Serialization/Archive.h"

/** Writes bits into its own memory, which grows as needed. Seeking is not supported, so Tell() returns -1. */
class ENGINE_API FBitWriter : public FArchive
{
public:
	/** Maximum memory that one container may take on the receiving side, in bytes. */
	static constexpr int64 MaxContainerBytes = 16 << 20;

	explicit FBitWriter(int64 initialBits = 0);

	void Serialize(void* data, int64 length) override { SerializeBits(data, length * 8); }
	/** Writes bits from memory. In each byte, the lowest bit comes first. */
	void SerializeBits(void* data, int64 lengthBits) override;
	/** Writes a number below `max` with as few bits as possible, lowest bit first. Larger numbers become `max` - 1. */
	void SerializeInt(uint32& value, uint32 max) override;
	void WriteBit(uint8 bit);

	void AppendTo(FArchive& other) const;
	/** Keeps the memory. */
	void Truncate(int64 numBits);
	void Reset() { Truncate(0); }

	int64 GetNumBits() const { return NumBits; }
	int64 GetNumBytes() const { return (NumBits + 7) / 8; }
	const uint8* GetData() const { return Buffer.GetData(); }
	uint8* GetData() { return Buffer.GetData(); }
	/** The written bits, with zeros up to the end of the last byte. */
	const TArray<uint8>* GetBuffer() const { return &Buffer; }

	FString GetArchiveName() const override;

private:
	/** Number of extra bytes at the end of Buffer. Needed because SerializeBits may write 9 bytes even for a single bit. */
	static constexpr int32 WordSlack = 9;

	/** Makes room for more bits. Returns false if the data would become too large. */
	bool Grow(int64 lengthBits);

	/** The written bits. Unused bits of the last byte are zero. */
	TArray<uint8> Buffer;
	int64 NumBits = 0;
};
