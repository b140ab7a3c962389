#pragma once

#include "Components/PrimitiveComponent.h"
#include "ProxmeshManager.h"
#include "NeighbourListener.generated.h"

/** Records the owners of the instances that a detector begins and stops to overlap, as building previews find them: "+Wall -Roof". */
UCLASS()
class UNeighbourListener : public UObject
{
	GENERATED_BODY()

public:
	void ListenTo(UPrimitiveComponent* detector)
	{
		detector->OnComponentBeginOverlap.AddDynamic(this, &UNeighbourListener::HandleBegin);
		detector->OnComponentEndOverlap.AddDynamic(this, &UNeighbourListener::HandleEnd);
	}
	/** Returns the events since the last call. */
	FString Take()
	{
		const FString all = FString::Join(Events, TEXT(" "));
		Events.Reset();
		return all;
	}
	TFunction<void(bool begins, const AActor* owner)> OnEvent;

	UFUNCTION()
	void HandleBegin(UPrimitiveComponent* detector, AActor* otherActor, UPrimitiveComponent* otherComponent, int32 otherBodyIndex,
		bool fromSweep, const FHitResult& sweepResult)
	{
		Note(true, otherActor, otherComponent, otherBodyIndex);
	}
	UFUNCTION()
	void HandleEnd(UPrimitiveComponent* detector, AActor* otherActor, UPrimitiveComponent* otherComponent, int32 otherBodyIndex)
	{
		Note(false, otherActor, otherComponent, otherBodyIndex);
	}

private:
	void Note(bool begins, AActor* actor, UPrimitiveComponent* component, int32 index)
	{
		FHitResult hit;
		hit.Component = component;
		hit.Item = index;
		FInstanceHandle handle;
		const AProxmeshManager* const manager = Cast<AProxmeshManager>(actor);
		const AActor* const owner = manager && manager->ResolveHit(hit, handle) ? handle.GetOwner() : nullptr;
		Events.Add((begins ? TEXT("+") : TEXT("-")) + (owner ? owner->GetName() : FString(TEXT("nobody"))));
		if (OnEvent)
		{
			OnEvent(begins, owner);
		}
	}

	TArray<FString> Events;
};
