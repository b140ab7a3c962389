#include "Environment/QPItemRegrowSubsystem.h"

#include "Framework/QPGameState.h"
#include "Items/QPItemPickup.h"

AQPItemRegrowSubsystem::AQPItemRegrowSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 1.f;
}

AQPItemRegrowSubsystem* AQPItemRegrowSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetItemRegrowSubsystem() : nullptr;
}

void AQPItemRegrowSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	for (int32 left = FMath::Min(mPickups.Num(), mMaxPerTick); left > 0 && !mPickups.IsEmpty(); --left)
	{
		mNextPickupIndex = mPickups.IsValidIndex(mNextPickupIndex) ? mNextPickupIndex : 0;
		if (AQPItemPickup* const pickup = mPickups[mNextPickupIndex++]; IsValid(pickup))
		{
			pickup->Grow();
		}
	}
}
