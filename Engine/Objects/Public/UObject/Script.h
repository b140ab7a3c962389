#pragma once

// What native code may want to know of the content functions that run, and how it reports their mistakes.

#include "Delegates/Delegate.h"
#include "Internationalization/Text.h"

class UFunction;
class UObject;

/** One running call of a function that has its body in content. Lies on the stack of the thread that runs it. */
struct ENGINE_API FFrame
{
	FFrame(const UFunction* node, UObject* object);
	~FFrame();
	FFrame(const FFrame&) = delete;
	FFrame& operator=(const FFrame&) = delete;

	/** The innermost call on this thread, or null while none runs. */
	static const FFrame* GetCurrent();

	const UFunction* const Node;
	UObject* const Object;
	const FFrame* const PreviousFrame;
};
