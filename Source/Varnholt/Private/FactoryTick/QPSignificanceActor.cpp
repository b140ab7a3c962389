#include "FactoryTick/QPSignificanceActor.h"

#include "Framework/QPBlueprintFunctionLibrary.h"

void AQPSignificanceActor::BeginPlay()
{
	Super::BeginPlay();
	if (bIsStatic)
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
}

void AQPSignificanceActor::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (bIsStatic)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
}
