#pragma once

// Information for native code about content functions that are running, and the reporting of their errors

#include "Delegates/Delegate.h"
#include "Internationalization/Text.h"

class UFunction;
class UObject;

/** Running call of a function with a body in content. Stored on the stack of the thread that runs it. */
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
