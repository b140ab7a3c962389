#include "Environment/QPFluffActor.h"

#include "Framework/QPBlueprintFunctionLibrary.h"

void AQPFluffActor::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddGenericTickObjectToSignificanceManager(this, this);
}

void AQPFluffActor::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveGenericTickObjectFromSignificanceManager(this, this);
	Super::EndPlay(reason);
}
