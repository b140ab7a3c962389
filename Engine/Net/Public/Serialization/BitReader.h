#pragma once

#include "Serialization/Archive.h"

/**
 * Reads a given number of bits from memory, which has to outlive the reader.
 *
 * A read beyond the last bit returns zeros and sets the error flag. From then on nothing more is read. Seeking is not supported, so Tell()
 * returns -1.
 */
class ENGINE_API FBitReader : public FArchive
{
public:
	FBitReader(const uint8* data, int64 numBits) : FBitReader(data, 0, numBits) {}
	/** Takes the next bits of another reader. If there are too few, both readers get the error flag. */
	FBitReader(FBitReader& source, int64 numBits);

	void Serialize(void* data, int64 length) override { SerializeBits(data, length * 8); }
	/** Reads bits into whole bytes. Unused bits of the last byte are set to zero. */
	void SerializeBits(void* data, int64 lengthBits) override;
	void SerializeInt(uint32& value, uint32 max) override;
	uint8 ReadBit();

	int64 GetNumBits() const { return End - Begin; }
	int64 GetPosBits() const { return Position - Begin; }
	int64 GetBitsLeft() const { return ArIsError ? 0 : End - Position; }
	bool AtEnd() override { return GetBitsLeft() == 0; }
	int64 BytesLeft() override { return (GetBitsLeft() + 7) / 8; }

	FString GetArchiveName() const override;

private:
	FBitReader(const uint8* data, int64 begin, int64 end);
	/** Skips a number of bits. Returns the position of the first skipped bit, or -1 if there are not enough bits left. */
	int64 Skip(int64 lengthBits);

	const uint8* Data;
	int64 Begin;
	int64 Position;
	int64 End;
};
