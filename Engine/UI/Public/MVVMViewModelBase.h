#pragma once

#include "INotifyFieldValueChanged.h"
#include "UObject/Class.h"
#include "MVVMViewModelBase.generated.h"

/** What a screen shows, apart from how it shows it. Game thread only. */
UCLASS(Abstract, Blueprintable)
class ENGINE_API UMVVMViewModelBase : public UObject, public INotifyFieldValueChanged
{
	GENERATED_BODY()

public:
	/** Listeners may come and go during a broadcast. */
	FDelegateHandle AddFieldValueChangedDelegate(
		UE::FieldNotification::FFieldId field, FFieldValueChangedDelegate listener) override;
	/** For fields by name. */
	FDelegateHandle AddFieldValueChangedDelegate(FName field, FFieldValueChangedDelegate listener)
	{
		return AddFieldValueChangedDelegate(UE::FieldNotification::FindField(GetClass(), field), MoveTemp(listener));
	}
	bool RemoveFieldValueChangedDelegate(UE::FieldNotification::FFieldId field, FDelegateHandle handle) override;
	int32 RemoveAllFieldValueChangedDelegates(const void* userObject) override;
	void BroadcastFieldValueChanged(UE::FieldNotification::FFieldId field) override;

protected:
	/** Sets a member, and tells of it only when the value is another one. True when it was. */
	template <typename T, typename Value>
	bool SetPropertyValue(T& member, Value&& value, FName field)
	{
		if constexpr (std::is_same_v<T, FText>)
		{
			if (member.ToString().Equals(FText(value).ToString(), ESearchCase::CaseSensitive))
			{
				return false;
			}
		}
		else if (member == value)
		{
			return false;
		}
		member = Forward<Value>(value);
		BroadcastField(field);
		return true;
	}
	void BroadcastField(FName field);

private:
	using FFieldListeners = TMulticastDelegate<void(UObject*, UE::FieldNotification::FFieldId)>;

	/** One entry for each field that anybody ever listened to. */
	TMap<FName, FFieldListeners> Listeners;
};

/** Inside a view model: sets the member and tells of the field of its name. */
#define UE_MVVM_SET_PROPERTY_VALUE(Member, Value) SetPropertyValue(Member, Value, FName(TEXT(#Member)))
#define UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(Member) BroadcastField(FName(TEXT(#Member)))
