#include "StreamPacker.h"

#include <zlib.h>

namespace
{
	constexpr int32 PieceBytes = 16 << 10;
	/**
	 * Window size for zlib. A negative value selects a plain deflate stream without header and checksum, because packets have their own
	 * checks.
	 */
	constexpr int32 PlainWindow = -MAX_WBITS;

	void SetInput(z_stream& stream, TConstArrayView<uint8> bytes)
	{
		stream.next_in = const_cast<uint8*>(bytes.GetData());
		stream.avail_in = uint32(bytes.Num());
	}
}

FStreamPacker::FStreamPacker() : Stream(MakeUnique<z_stream>())
{
	constexpr int32 ordinaryMemory = 8;
	deflateInit2(Stream.Get(), Z_BEST_SPEED, Z_DEFLATED, PlainWindow, ordinaryMemory, Z_DEFAULT_STRATEGY);
}

FStreamPacker::~FStreamPacker()
{
	deflateEnd(Stream.Get());
}

void FStreamPacker::Pack(TConstArrayView<uint8> bytes, TFifo<uint8>& out)
{
	SetInput(*Stream, bytes);
	do
	{
		uint8 piece[PieceBytes];
		Stream->next_out = piece;
		Stream->avail_out = PieceBytes;
		deflate(Stream.Get(), Z_SYNC_FLUSH);
		out.Append(piece, int32(PieceBytes - Stream->avail_out));
	} while (Stream->avail_out == 0);
}

void FStreamPacker::Wrap(TConstArrayView<uint8> bytes, TFifo<uint8>& out)
{
	constexpr int32 mostInBlock = 0xFFFF;
	for (int32 begin = 0; begin < bytes.Num(); begin += mostInBlock)
	{
		// Header of an uncompressed block: block type, length, and length with all bits inverted.
		const uint16 length = uint16(FMath::Min(bytes.Num() - begin, mostInBlock));
		const uint8 header[] = {0, uint8(length), uint8(length >> 8), uint8(~length), uint8(~length >> 8)};
		out.Append(header, sizeof(header));
		out.Append(bytes.GetData() + begin, length);
	}
}

FStreamUnpacker::FStreamUnpacker() : Stream(MakeUnique<z_stream>())
{
	inflateInit2(Stream.Get(), PlainWindow);
}

FStreamUnpacker::~FStreamUnpacker()
{
	inflateEnd(Stream.Get());
}

bool FStreamUnpacker::Unpack(TConstArrayView<uint8> bytes, TFunctionRef<bool(TConstArrayView<uint8>)> take)
{
	SetInput(*Stream, bytes);
	do
	{
		uint8 piece[PieceBytes];
		Stream->next_out = piece;
		Stream->avail_out = PieceBytes;
		const int32 result = inflate(Stream.Get(), Z_SYNC_FLUSH);
		// Z_BUF_ERROR only means that there is no room or no input left.
		if ((result != Z_OK && result != Z_BUF_ERROR) || !take({piece, int32(PieceBytes - Stream->avail_out)}))
		{
			return false;
		}
	} while (Stream->avail_out == 0);
	return true;
}
