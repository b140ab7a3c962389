#include "RepNotifies.h"

#include "UObject/StructOnScope.h"

static void CallNotify(UObject* object, const FRepMember& member, const void* previous)
{
	if (member.Notify->NumParms == 0)
	{
		object->ProcessEvent(member.Notify, nullptr);
		return;
	}
	FStructOnScope parameters(member.Notify);
	const TFieldIterator<FProperty> parameter(member.Notify);
	if (const FBoolProperty* const flag = CastField<FBoolProperty>(*parameter))
	{
		const bool value = static_cast<const FBoolProperty*>(member.Property)->GetPropertyValue(previous);
		flag->SetPropertyValue_InContainer(parameters.GetStructMemory(), value);
	}
	else
	{
		parameter->CopySingleValue(parameter->ContainerPtrToValuePtr(parameters.GetStructMemory()), previous);
	}
	object->ProcessEvent(member.Notify, parameters.GetStructMemory());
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
	// A notify may read further updates, which have notifies of their own.
	const TArray<FNotify> notifies = MoveTemp(Notifies);
	for (const bool isTurnOfActor : {false, true})
	{
		for (const FNotify& notify : notifies)
		{
			UObject* const object = notify.Object.Get();
			if (object && (object == actor) == isTurnOfActor)
			{
				CallNotify(object, *notify.Member, notify.Previous->Get());
			}
		}
	}
}
