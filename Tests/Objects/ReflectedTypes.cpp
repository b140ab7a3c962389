#include "ReflectedTypes.h"

#include "Serialization/Archive.h"

bool FTestKey::Serialize(FArchive& ar)
{
	ar << Id;
	return true;
}

UReflectedBase::UReflectedBase()
{
	bIsOnPingOverridden = GetClass()->FindFunctionByName("OnPing")->GetOuterUClass() != UReflectedBase::StaticClass();
}

FString UReflectedBase::OnPing_Implementation(int32 count, FString& outText)
{
	outText = TEXT("base");
	return FString::FromInt(count);
}

FString UReflectedObject::OnPing_Implementation(int32 count, FString& outText)
{
	return Super::OnPing_Implementation(count + 1, outText) + TEXT("!");
}

int32 UReflectedObject::Use_Implementation(int32 strength, FString& outAnswer) const
{
	outAnswer = GetName();
	return strength * 10;
}

void UReflectedObject::Remember(
	bool on, int32 number, ETestOre ore, float fraction, FName name, TSubclassOf<UReflectedBase> type, FString text)
{
	Calls.Add(FString::Printf(
		TEXT("%d %d %d %g %s %s '%s'"), on, number, int32(ore), fraction, *name.ToString(), *GetNameSafe(type.Get()), *text));
}

void UReflectedObject::HandleChanged(uint8 small, const FString& text)
{
	Calls.Add(FString::Printf(TEXT("%d %s"), small, *text));
}

void UReflectedObject::Server_Press_Implementation(const FTestStack& stack, int32 times)
{
	Calls.Add(FString::Printf(TEXT("pressed %d, hidden %d"), times, stack.Hidden.Num()));
}

bool UReflectedObject::Server_Press_Validate(const FTestStack& stack, int32 times)
{
	return times < 100;
}

bool UReflectedObject::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	Calls.Add(TEXT("sent ") + function->GetName());
	return true;
}
