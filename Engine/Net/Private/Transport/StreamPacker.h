#pragma once

#include "Containers/ArrayView.h"
#include "Fifo.h"
#include "Templates/Function.h"
#include "Templates/UniquePtr.h"

struct z_stream_s;

/** Compresses a continuous stream. Data that resembles earlier data becomes very small. */
class FStreamPacker
{
public:
	FStreamPacker();
	~FStreamPacker();

	/**
	 * Compresses the bytes and appends the result to `out`. The other side can decompress all bytes as soon as it has received this result.
	 */
	void Pack(TConstArrayView<uint8> bytes, TFifo<uint8>& out);
	/**
	 * Appends the bytes uncompressed. This needs no FStreamPacker, which would take much memory. Only allowed at the beginning of a stream,
	 * before the first output of Pack.
	 */
	static void Wrap(TConstArrayView<uint8> bytes, TFifo<uint8>& out);

private:
	TUniquePtr<z_stream_s> Stream;
};

/** Decompresses the stream of an FStreamPacker. */
class FStreamUnpacker
{
public:
	FStreamUnpacker();
	~FStreamUnpacker();

	/**
	 * Decompresses the bytes and passes the result to `take` in small pieces, because the whole result can be very large. Returns false if
	 * the data is invalid or if `take` returns false.
	 */
	bool Unpack(TConstArrayView<uint8> bytes, TFunctionRef<bool(TConstArrayView<uint8>)> take);

private:
	TUniquePtr<z_stream_s> Stream;
};
