#pragma once

#include "Components/StaticMeshComponent.h"
#include "QPColoredInstanceMeshProxy.generated.h"

/** A mesh of a building that can be painted. */
UCLASS()
class VARNHOLT_API UQPColoredInstanceMeshProxy : public UStaticMeshComponent
{
	GENERATED_BODY()
};
