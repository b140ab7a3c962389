#include "Containers/String.h"
#include "Logging/LogMacros.h"
#include "Serialization/Archive.h"
#include "Serialization/ArchiveLoadCompressedProxy.h"
#include "Serialization/ArchiveSaveCompressedProxy.h"

#include <algorithm>
#include <string.h>
#include <zstd.h>

// Format of a block: the number of uncompressed bytes and the number of compressed bytes (uint32 each), followed by the compressed bytes.
// The compressed bytes are one zstd frame with a checksum, which detects damage.

static constexpr int64 MaxBlockBytes = 131072;

static int32 GetLevel(ECompressionFlags flags)
{
	return flags & COMPRESS_BiasSize ? 12 : flags & COMPRESS_BiasSpeed ? 1 : 3;
}

namespace
{
	/** Working memory of the codec, one for each thread. Kept between calls, because creating it is slow. */
	struct FCodec
	{
		~FCodec()
		{
			ZSTD_freeCCtx(Compressor);
			ZSTD_freeDCtx(Decompressor);
		}

		ZSTD_CCtx* const Compressor = ZSTD_createCCtx();
		ZSTD_DCtx* const Decompressor = ZSTD_createDCtx();
	};
	thread_local FCodec Codec;
}

void FArchive::SerializeCompressed(void* data, int64 length, FName format, ECompressionFlags flags, bool treatBufferAsFileReader)
{
	int64 readLength = length;
	SerializeCompressedNew(data, length, format, format, flags, treatBufferAsFileReader, &readLength);
	if (readLength != length)
	{
		SetError();
	}
}

void FArchive::SerializeCompressedNew(void* data, int64 length, FName format, FName oldFormat, ECompressionFlags flags,
	bool treatBufferAsFileReader, int64* outPartialReadLength)
{
	// Uses only local buffers, because Serialize of the archive may call this function again.
	TArray<uint8> compressed;
	if (IsLoading())
	{
		uint32 rawSize = 0;
		uint32 compressedSize = 0;
		*this << rawSize << compressedSize;
		const bool plausible = rawSize <= std::min(length, MaxBlockBytes) && compressedSize <= ZSTD_compressBound(rawSize);
		if (plausible && AcceptCount(compressedSize, 1, 1))
		{
			compressed.SetNumUninitialized(int32(compressedSize));
			Serialize(compressed.GetData(), compressedSize);
		}
		if (!plausible || IsError() ||
			ZSTD_decompressDCtx(Codec.Decompressor, data, rawSize, compressed.GetData(), compressedSize) != rawSize)
		{
			SetError();
			memset(data, 0, length);
			rawSize = 0;
		}
		if (outPartialReadLength)
		{
			*outPartialReadLength = rawSize;
		}
		return;
	}

	if (length > MaxBlockBytes)
	{
		UE_LOG(LogSerialization, Error, TEXT("%lld bytes are too many for one compressed block"), length);
		SetError();
		return;
	}
	compressed.SetNumUninitialized(int32(ZSTD_compressBound(size_t(length))));
	ZSTD_CCtx_setParameter(Codec.Compressor, ZSTD_c_compressionLevel, GetLevel(flags));
	ZSTD_CCtx_setParameter(Codec.Compressor, ZSTD_c_checksumFlag, 1);
	const size_t size = ZSTD_compress2(Codec.Compressor, compressed.GetData(), size_t(compressed.Num()), data, size_t(length));
	if (ZSTD_isError(size))
	{
		SetError();
		return;
	}
	uint32 rawSize = uint32(length);
	uint32 compressedSize = uint32(size);
	*this << rawSize << compressedSize;
	Serialize(compressed.GetData(), compressedSize);
}

FArchiveSaveCompressedProxy::FArchiveSaveCompressedProxy(
	TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags)
	: CompressedData(compressedData), CompressionFormat(compressionFormat), CompressionFlags(flags)
{
	SetIsSaving(true);
	SetIsPersistent(true);
	Staging.Reserve(MaxBlockBytes);
}

FArchiveSaveCompressedProxy::~FArchiveSaveCompressedProxy()
{
	Flush();
}

void FArchiveSaveCompressedProxy::Serialize(void* data, int64 length)
{
	const uint8* bytes = static_cast<const uint8*>(data);
	if (bSerializingBlock)
	{
		CompressedData.Append(bytes, int32(length));
		return;
	}
	for (const uint8* const end = bytes + length; bytes != end;)
	{
		const int32 piece = int32(std::min<int64>(end - bytes, MaxBlockBytes - Staging.Num()));
		Staging.Append(bytes, piece);
		bytes += piece;
		RawBytesSerialized += piece;
		if (Staging.Num() == MaxBlockBytes)
		{
			Flush();
		}
	}
}

void FArchiveSaveCompressedProxy::Flush()
{
	if (Staging.Num() > 0)
	{
		bSerializingBlock = true;
		SerializeCompressed(Staging.GetData(), Staging.Num(), CompressionFormat, CompressionFlags);
		bSerializingBlock = false;
		Staging.Reset();
	}
}

FString FArchiveSaveCompressedProxy::GetArchiveName() const
{
	return TEXT("FArchiveSaveCompressedProxy");
}

FArchiveLoadCompressedProxy::FArchiveLoadCompressedProxy(
	const TArray<uint8>& compressedData, FName compressionFormat, ECompressionFlags flags)
	: CompressedData(compressedData), CompressionFormat(compressionFormat), CompressionFlags(flags)
{
	SetIsLoading(true);
	SetIsPersistent(true);
}

void FArchiveLoadCompressedProxy::Serialize(void* data, int64 length)
{
	uint8* out = static_cast<uint8*>(data);
	if (length <= 0)
	{
		return;
	}
	if (bSerializingBlock)
	{
		if (length > CompressedData.Num() - CompressedOffset)
		{
			SetError();
			memset(out, 0, length);
			return;
		}
		memcpy(out, CompressedData.GetData() + CompressedOffset, length);
		CompressedOffset += length;
		return;
	}
	while (length > 0)
	{
		if (StagingOffset == Staging.Num())
		{
			ReadBlock();
			if (Staging.IsEmpty())
			{
				SetError();
				if (out)
				{
					memset(out, 0, length);
				}
				return;
			}
		}
		const int64 piece = std::min(length, Staging.Num() - StagingOffset);
		if (out)
		{
			memcpy(out, Staging.GetData() + StagingOffset, piece);
			out += piece;
		}
		StagingOffset += piece;
		RawBytesSerialized += piece;
		length -= piece;
	}
}

void FArchiveLoadCompressedProxy::ReadBlock()
{
	int64 length = 0;
	if (!IsError() && CompressedOffset < CompressedData.Num())
	{
		Staging.SetNumUninitialized(MaxBlockBytes);
		bSerializingBlock = true;
		SerializeCompressedNew(
			Staging.GetData(), MaxBlockBytes, CompressionFormat, CompressionFormat, CompressionFlags, false, &length);
		bSerializingBlock = false;
	}
	Staging.SetNumUninitialized(int32(length));
	StagingOffset = 0;
}

void FArchiveLoadCompressedProxy::Seek(int64 position)
{
	const int64 Difference = position - Tell();
	check(Difference >= 0);
	Serialize(nullptr, Difference);
}

FString FArchiveLoadCompressedProxy::GetArchiveName() const
{
	return TEXT("FArchiveLoadCompressedProxy");
}
