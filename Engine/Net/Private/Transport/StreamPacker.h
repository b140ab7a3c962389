#pragma once

#include "Containers/ArrayView.h"
#include "Fifo.h"
#include "Templates/Function.h"
#include "Templates/UniquePtr.h"

struct z_stream_s;

/** Packs a stream that goes on and on: what was said before makes the same cheap later. */
class FStreamPacker
{
public:
	FStreamPacker();
	~FStreamPacker();

	/** The other end can read all of it as soon as it has what this appends. */
	void Pack(TConstArrayView<uint8> bytes, TFifo<uint8>& out);
	/** Makes nothing smaller and needs no memory. The other end reads it all the same, if it comes before what others pack. */
	static void Wrap(TConstArrayView<uint8> bytes, TFifo<uint8>& out);

private:
	TUniquePtr<z_stream_s> Stream;
};

/** The other end. */
class FStreamUnpacker
{
public:
	FStreamUnpacker();
	~FStreamUnpacker();

	/** Hands it out in small pieces, for few bytes may hold much. False if they make no sense, or if `take` says so. */
	bool Unpack(TConstArrayView<uint8> bytes, TFunctionRef<bool(TConstArrayView<uint8>)> take);

private:
	TUniquePtr<z_stream_s> Stream;
};
