#include "Animation/AnimInstanceProxy.h"
#include "Animation/AnimNotifies/AnimNotify.h"
#include "Animation/AnimSequenceBase.h"
#include "UObject/Class.h"

void UAnimSequenceBase::AddNotify(FAnimNotifyEvent notify)
{
	const int32 later = Notifies.IndexOfByPredicate([&](const FAnimNotifyEvent& other) { return other.Time > notify.Time; });
	Notifies.Insert(MoveTemp(notify), later == INDEX_NONE ? Notifies.Num() : later);
}

void UAnimSequenceBase::PostLoad()
{
	Super::PostLoad();
	Notifies.StableSort([](const FAnimNotifyEvent& a, const FAnimNotifyEvent& b) { return a.Time < b.Time; });
}

FString UAnimNotify::GetNotifyName_Implementation() const
{
	FString name = GetClass()->GetName();
	name.RemoveFromStart(TEXT("AnimNotify_"));
	name.RemoveFromEnd(TEXT("_C"));
	return name;
}

void UAnimNotify::Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference&)
{
	Notify(mesh, animation);
	Received_Notify(mesh, animation);
}
