#include "UObject/ScriptCalls.h"

#include "UObject/Class.h"

FInterfaceCall::FInterfaceCall(UObject* object, FReflectedClass& interfaceClass, const UFunction* event, const char* condition)
{
	const UClass* const type = object ? object->GetClass() : nullptr;
	const FImplementedInterface* const implemented = type ? type->FindInterface(interfaceClass.Get()) : nullptr;
	if (UNLIKELY(!implemented))
	{
		UE::Assert::Fail(condition, __FILE__, __LINE__);
	}
	Script = type->FindScriptOverride(event);
	Native = implemented->PointerOffset == INDEX_NONE ? nullptr : reinterpret_cast<uint8*>(object) + implemented->PointerOffset;
}

void FailDirectInterfaceCall(const char* function)
{
	checkf(false, TEXT("Events of interfaces are called through Execute_%S, not directly."), function);
	__builtin_unreachable();
}

namespace
{
	const TCHAR* LastFailedReason;
}

void RPC_ResetLastFailedReason()
{
	LastFailedReason = nullptr;
}

void RPC_ValidateFailed(const TCHAR* reason)
{
	LastFailedReason = reason;
}

const TCHAR* RPC_GetLastFailedReason()
{
	return LastFailedReason;
}
