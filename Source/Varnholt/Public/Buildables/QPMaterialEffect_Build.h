#pragma once

#include "Components/ActorComponent.h"
#include "QPMaterialEffect_Build.generated.h"

/** How something looks while it is put up or taken down. */
UCLASS()
class VARNHOLT_API UQPMaterialEffect_Build : public UActorComponent
{
	GENERATED_BODY()
};
