#pragma once

#include "UObject/Reflected.h"

class UFunction;
class UObject;

// Functions that generated code calls, and the reporting of refused remote calls to the network code

/** Call of an interface event on any object. Determines whether its body is native or in content. */
struct ENGINE_API FInterfaceCall
{
	/** Fatal if the object is null or does not implement the interface. `condition` is the text of the reported check. */
	FInterfaceCall(UObject* object, FReflectedClass& interfaceClass, const UFunction* event, const char* condition);

	/** Content function that overrides the event, or null. */
	UFunction* Script;
	/** Native interface class of the object, or null if only content implements the interface. */
	void* Native;
};

[[noreturn]] ENGINE_API void FailDirectInterfaceCall(const char* function);

// A remote call F does not run if F_Validate returns false. The name of F_Validate is then stored until the next reset. Code
// that runs a received call resets the name, makes the call, and then checks the name. Game thread only.
ENGINE_API void RPC_ResetLastFailedReason();
ENGINE_API void RPC_ValidateFailed(const TCHAR* reason);
/** Returns null if no call was refused. */
ENGINE_API const TCHAR* RPC_GetLastFailedReason();
