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

namespace EBlueprintExceptionType
{
	enum Type
	{
		AccessViolation,
		UserRaisedError,
	};
}

struct FBlueprintExceptionInfo
{
	EBlueprintExceptionType::Type Type;
	FText Description;
};

/** Mistakes of content that its calls run into: logged, told to listeners, and no reason to stop. */
struct ENGINE_API FBlueprintCoreDelegates
{
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnScriptException, const UObject*, const FFrame*, const FBlueprintExceptionInfo&);
	static FOnScriptException OnScriptException;
};
