#include "Machines/QPBuildableFactorySimpleProducer.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Environment/QPEventSubsystem.h"

void AQPBuildableFactorySimpleProducer::BeginPlay()
{
	Super::BeginPlay();
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetForwardPeekAndGrabToBuildable(true);
			}
		});
	if (HasAuthority() && mEventType != EEvents::EV_None)
	{
		const AQPEventSubsystem* const events = AQPEventSubsystem::Get(GetWorld());
		mIsEventValid = events && events->GetCurrentEvents().Contains(mEventType);
	}
}

void AQPBuildableFactorySimpleProducer::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	mTimeSinceLastItem += dt;
}

bool AQPBuildableFactorySimpleProducer::Factory_GrabOutput_Implementation(
	UQPFactoryConnectionComponent*, FInventoryItem& out_item, float&, TSubclassOf<UQPItemDescriptor>)
{
	if (!HasItem())
	{
		return false;
	}
	out_item = FInventoryItem(mItemType);
	mTimeSinceLastItem = 0;
	return true;
}

bool AQPBuildableFactorySimpleProducer::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent*, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor>) const
{
	if (!HasItem())
	{
		return false;
	}
	out_items.Emplace(mItemType);
	return true;
}
