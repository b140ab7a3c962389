#pragma once

#include "UObject/Reflected.h"

class UFunction;
class UObject;

// What generated functions call, and how a refused remote call is told to the network.

/** A call of an interface's event on any object: finds out who has the body. */
struct ENGINE_API FInterfaceCall
{
	/** Null or a class without the interface is fatal, with the condition given. */
	FInterfaceCall(UObject* object, FReflectedClass& interfaceClass, const UFunction* event, const char* condition);

	/** What content puts in its place, or null. */
	UFunction* Script;
	/** The native half of the object, or null when only content implements the interface. */
	void* Native;
};

[[noreturn]] ENGINE_API void FailDirectInterfaceCall(const char* function);

// A remote call whose F_Validate answers false does not run, and its name stands here until the next reset.
// Whoever runs calls of other machines resets, calls, and looks. Game thread.
ENGINE_API void RPC_ResetLastFailedReason();
ENGINE_API void RPC_ValidateFailed(const TCHAR* reason);
/** Null when nothing was refused. */
ENGINE_API const TCHAR* RPC_GetLastFailedReason();
