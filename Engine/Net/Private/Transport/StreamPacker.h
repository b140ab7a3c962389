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

	/** Compresses the bytes and appends the result to `out`. The other side can decompress all of it immediately. */
	void Pack(TConstArrayView<uint8> bytes, TFifo<uint8>& out);
	/** Appends the bytes uncompressed. Only allowed before the first output of Pack. */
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

	/** Decompresses the bytes and passes them to `take` in pieces. Returns false if the data is invalid or `take` returns false. */
	bool Unpack(TConstArrayView<uint8> bytes, TFunctionRef<bool(TConstArrayView<uint8>)> take);

private:
	TUniquePtr<z_stream_s> Stream;
};
