#pragma once

#include "UObject/Reflected.h"

class UFunction;
class UObject;

// Functions that generated code calls, and functions that tell the network code about refused remote calls

/** Call of an interface event on any object. Finds out whether the object implements the event in C++ or in content. */
struct ENGINE_API FInterfaceCall
{
	/**
	 * Prepares a call. Fatal if the object is null or does not implement the interface. `condition` is the text of the condition in the
	 * error message.
	 */
	FInterfaceCall(UObject* object, FReflectedClass& interfaceClass, const UFunction* event, const char* condition);

	/** Function of a Blueprint class that overrides the event. Null if there is none. */
	UFunction* Script;
	/** Address of the native interface class inside the object. Null if only a Blueprint class implements the interface. */
	void* Native;
};

[[noreturn]] ENGINE_API void FailDirectInterfaceCall(const char* function);

// F_Validate checks the parameters of remote function F. If it returns false, F does not run, and the name F_Validate is stored as the
// reason. Each received call resets the reason. Game thread only.
ENGINE_API void RPC_ResetLastFailedReason();
ENGINE_API void RPC_ValidateFailed(const TCHAR* reason);
/** Returns the name of the F_Validate function that has refused a call. Null if no call was refused. */
ENGINE_API const TCHAR* RPC_GetLastFailedReason();
