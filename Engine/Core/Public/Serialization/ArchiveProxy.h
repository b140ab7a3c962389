#pragma once

#include "Serialization/Archive.h"

/**
 * Wraps another archive to change how some values are written.
 *
 * The constructor copies the settings of the inner archive. All calls are passed on to the inner archive. An error in one of the two
 * archives is also reported by the other.
 */
class ENGINE_API FArchiveProxy : public FArchive
{
public:
	explicit FArchiveProxy(FArchive& innerArchive);

	void Serialize(void* data, int64 length) override { InnerArchive.Serialize(data, length); }
	int64 Tell() override { return InnerArchive.Tell(); }
	int64 TotalSize() override { return InnerArchive.TotalSize(); }
	void Seek(int64 position) override { InnerArchive.Seek(position); }
	bool AtEnd() override { return InnerArchive.AtEnd(); }
	void Flush() override { InnerArchive.Flush(); }
	bool Close() override { return InnerArchive.Close(); }
	FString GetArchiveName() const override;
	int64 BytesLeft() override { return InnerArchive.BytesLeft(); }

	bool IsError() const override { return ArIsError || InnerArchive.IsError(); }
	void SetError() override;

	FArchive& operator<<(FName& value) override;
	FArchive& operator<<(FText& value) override;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	FArchive& operator<<(FLazyObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;

	void UsingCustomVersion(const FGuid& key) override;
	void SerializeIntPacked(uint32& value) override { InnerArchive.SerializeIntPacked(value); }
	void SerializeIntPacked64(uint64& value) override { InnerArchive.SerializeIntPacked64(value); }
	void SerializeBits(void* data, int64 lengthBits) override { InnerArchive.SerializeBits(data, lengthBits); }
	void SerializeInt(uint32& value, uint32 max) override { InnerArchive.SerializeInt(value, max); }

protected:
	FArchive& InnerArchive;
};
