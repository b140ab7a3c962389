#include "Metrovane.h"

#include "DJSONObject.h"
#include "UObject/ObjectGlobals.h"

UMetrovane::EMood UMetrovane::Mood = EMood::Willing;

static bool IsWilling()
{
	return UMetrovane::Mood == UMetrovane::EMood::Willing;
}

UDJSONObject* UDJSONObject::CreateJSONObject(UObject* outer)
{
	return UMetrovane::Mood == UMetrovane::EMood::Absent ? nullptr : NewObject<UDJSONObject>(outer);
}

bool UDJSONObject::AddStringField(const FString& name, const FString& value)
{
	Fields.SetStringField(name, value);
	return IsWilling();
}

bool UDJSONObject::AddIntegerField(const FString& name, int32 value)
{
	Fields.SetNumberField(name, value);
	return IsWilling();
}

bool UDJSONObject::AddFloatField(const FString& name, float value)
{
	Fields.SetNumberField(name, value);
	return IsWilling();
}

UMetrovane* UMetrovane::CreateTelemetry(UObject* outer)
{
	return Mood == EMood::Absent ? nullptr : NewObject<UMetrovane>(outer);
}

bool UMetrovane::SetOnlinePlatformIdentifier(const FString&)
{
	return IsWilling();
}

bool UMetrovane::SetOnlinePlatformUserID(const FString&)
{
	return IsWilling();
}

bool UMetrovane::Start(const FString&, const FString&)
{
	return IsWilling();
}

bool UMetrovane::SetStateString(const FString& name, const FString& value)
{
	State.SetStringField(name, value);
	return IsWilling();
}

bool UMetrovane::SetStateInteger(const FString& name, int32 value)
{
	State.SetNumberField(name, value);
	return IsWilling();
}

bool UMetrovane::SetStateBoolean(const FString& name, bool value)
{
	State.SetBoolField(name, value);
	return IsWilling();
}

bool UMetrovane::SubmitJSONObject(const FString& eventName, const UDJSONObject* object)
{
	if (!IsWilling() || !object)
	{
		return false;
	}
	constexpr int32 numKept = 256;
	if (Events.Num() == numKept)
	{
		Events.RemoveAt(0);
	}
	Events.Add({eventName, object->GetFields(), State});
	return true;
}
