#include "RepNotifies.h"

#include "Net/RepNotify.h"

FStructOnScope MakeNotifyArguments(const UFunction* notify, const FProperty* property, const void* previous)
{
	if (notify->NumParms == 0)
	{
		return FStructOnScope();
	}
	FStructOnScope arguments(notify);
	const TFieldIterator<FProperty> parameter(notify);
	if (const FBoolProperty* const flag = CastField<FBoolProperty>(*parameter))
	{
		const bool value = static_cast<const FBoolProperty*>(property)->GetPropertyValue(previous);
		flag->SetPropertyValue_InContainer(arguments.GetStructMemory(), value);
	}
	else
	{
		parameter->CopySingleValue(parameter->ContainerPtrToValuePtr(arguments.GetStructMemory()), previous);
	}
	return arguments;
}

void FRepNotifies::Remember(UObject* object, const FRepMember& member)
{
	if (member.Notify)
	{
		FNotify& notify = Notifies.AddDefaulted_GetRef();
		notify.Object = object;
		notify.Member = &member;
		notify.Previous = MakeUnique<FPropertyValue>(member.Property);
		member.Property->CopySingleValue(notify.Previous->Get(), reinterpret_cast<const uint8*>(object) + member.Offset);
	}
}

void FRepNotifies::Decide(UObject* object, const FRepMember& member, bool always)
{
	if (member.Notify && !always &&
		member.Property->Identical(Notifies.Last().Previous->Get(), reinterpret_cast<const uint8*>(object) + member.Offset))
	{
		Notifies.Pop();
	}
}

void FRepNotifies::Call(const UObject* actor)
{
	const TArray<FNotify> notifies = MoveTemp(Notifies);
	for (const bool isTurnOfActor : {false, true})
	{
		for (const FNotify& notify : notifies)
		{
			UObject* const object = notify.Object.Get();
			if (object && (object == actor) == isTurnOfActor)
			{
				const FRepMember& member = *notify.Member;
				FStructOnScope arguments = MakeNotifyArguments(member.Notify, member.Property, notify.Previous->Get());
				object->ProcessEvent(member.Notify, arguments.GetStructMemory());
			}
		}
	}
}
