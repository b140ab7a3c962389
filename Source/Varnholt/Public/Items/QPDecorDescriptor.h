#pragma once

#include "Items/QPBuildingDescriptor.h"
#include "QPDecorDescriptor.generated.h"

/** Represents a decoration. All decorations share one building class, which shows the mesh of the descriptor. */
UCLASS()
class VARNHOLT_API UQPDecorDescriptor : public UQPBuildingDescriptor
{
	GENERATED_BODY()
public:
	UQPDecorDescriptor();

	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetDecorMesh(TSubclassOf<UQPDecorDescriptor> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mDecorMesh;
};
