#pragma once

#include "INotifyFieldValueChanged.h"
#include "UObject/Class.h"
#include "MVVMViewModelBase.generated.h"

/** Data for a screen. A view model does not depend on how the screen displays its data. Game thread only. */
UCLASS(Abstract, Blueprintable)
class ENGINE_API UMVVMViewModelBase : public UObject, public INotifyFieldValueChanged
{
	GENERATED_BODY()

public:
	/** Listeners can be added and removed while listeners are being notified. */
	FDelegateHandle AddFieldValueChangedDelegate(
		UE::FieldNotification::FFieldId field, FFieldValueChangedDelegate listener) override;
	FDelegateHandle AddFieldValueChangedDelegate(FName field, FFieldValueChangedDelegate listener)
	{
		return AddFieldValueChangedDelegate(UE::FieldNotification::FindField(GetClass(), field), MoveTemp(listener));
	}
	bool RemoveFieldValueChangedDelegate(UE::FieldNotification::FFieldId field, FDelegateHandle handle) override;
	int32 RemoveAllFieldValueChangedDelegates(const void* userObject) override;
	void BroadcastFieldValueChanged(UE::FieldNotification::FFieldId field) override;

protected:
	/** Sets a member. If the value has changed, notifies the listeners and returns true. */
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

	TMap<FName, FFieldListeners> Listeners;
};

/** Sets a member of a view model and notifies listeners of this field. For code in the view model itself. */
#define UE_MVVM_SET_PROPERTY_VALUE(Member, Value) SetPropertyValue(Member, Value, FName(TEXT(#Member)))
#define UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(Member) BroadcastField(FName(TEXT(#Member)))
