#include "Equipment/QPDotComponent.h"

#include "Components/PrimitiveComponent.h"
#include "Equipment/QPDotReceiverComponent.h"
#include "GameFramework/Actor.h"

UQPDotComponent::UQPDotComponent()
{
	bAutoActivate = true;
}

void UQPDotComponent::BeginPlay()
{
	Super::BeginPlay();
	UPrimitiveComponent* const shape = Cast<UPrimitiveComponent>(GetAttachParent());
	if (!shape || !GetOwner()->HasAuthority())
	{
		return;
	}
	shape->OnComponentBeginOverlap.AddUniqueDynamic(this, &UQPDotComponent::OnBeginOverlap);
	shape->OnComponentEndOverlap.AddUniqueDynamic(this, &UQPDotComponent::OnEndOverlap);
	TArray<AActor*> actors;
	shape->GetOverlappingActors(actors);
	for (AActor* const actor : actors)
	{
		OnBeginOverlap(shape, actor, Cast<UPrimitiveComponent>(actor->GetRootComponent()), INDEX_NONE, false, FHitResult());
	}
}

void UQPDotComponent::EndPlay(const EEndPlayReason::Type reason)
{
	if (UPrimitiveComponent* const shape = Cast<UPrimitiveComponent>(GetAttachParent()))
	{
		shape->OnComponentBeginOverlap.RemoveAll(this);
		shape->OnComponentEndOverlap.RemoveAll(this);
	}
	ReleaseAll();
	Super::EndPlay(reason);
}

void UQPDotComponent::Deactivate()
{
	ReleaseAll();
	Super::Deactivate();
}

void UQPDotComponent::OnBeginOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor,
	UPrimitiveComponent* otherComponent, int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult)
{
	// Counts only the actor's root component, because several of its components may overlap.
	UQPDotReceiverComponent* const receiver = IsActive() && otherActor && otherComponent == otherActor->GetRootComponent()
												  ? otherActor->FindComponentByClass<UQPDotReceiverComponent>()
												  : nullptr;
	if (receiver)
	{
		receiver->AddSource(mDotClass, GetOwner());
	}
}

void UQPDotComponent::OnEndOverlap(
	UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent, int32 otherBodyIndex)
{
	UQPDotReceiverComponent* const receiver = otherActor && otherComponent == otherActor->GetRootComponent()
												  ? otherActor->FindComponentByClass<UQPDotReceiverComponent>()
												  : nullptr;
	if (receiver)
	{
		receiver->RemoveSource(mDotClass, GetOwner());
	}
}

void UQPDotComponent::ReleaseAll()
{
	const UPrimitiveComponent* const shape = Cast<UPrimitiveComponent>(GetAttachParent());
	if (!shape || !HasBegunPlay())
	{
		return;
	}
	TArray<AActor*> actors;
	shape->GetOverlappingActors(actors);
	for (const AActor* const actor : actors)
	{
		if (UQPDotReceiverComponent* const receiver = actor->FindComponentByClass<UQPDotReceiverComponent>())
		{
			receiver->RemoveSource(mDotClass, GetOwner());
		}
	}
}
