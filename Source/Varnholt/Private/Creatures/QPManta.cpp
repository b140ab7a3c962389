#include "Creatures/QPManta.h"

#include "Framework/QPBlueprintFunctionLibrary.h"

void AQPManta::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddGainSignificanceObjectToSignificanceManager(this, this, GetSignificanceRange());
}

void AQPManta::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveGainSignificanceObjectFromSignificanceManager(this, this);
	Super::EndPlay(reason);
}
