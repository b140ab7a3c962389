#pragma once

// Information about content functions that are running, and functions that report their errors. For native code.

#include "Delegates/Delegate.h"
#include "Internationalization/Text.h"

class UFunction;
class UObject;

/** Running call of a function that is implemented in content. Stored on the stack of the calling thread. */
struct ENGINE_API FFrame
{
	FFrame(const UFunction* node, UObject* object);
	~FFrame();
	FFrame(const FFrame&) = delete;
	FFrame& operator=(const FFrame&) = delete;

	/** Returns the innermost call on this thread, or null if there is none. */
	static const FFrame* GetCurrent();

	const UFunction* const Node;
	UObject* const Object;
	const FFrame* const PreviousFrame;
};
