#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"
#include "QPPoleHeightMesh.generated.h"

class UStaticMesh;

USTRUCT(BlueprintType)
struct VARNHOLT_API FPoleHeightMesh
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float Height = 0;
};
