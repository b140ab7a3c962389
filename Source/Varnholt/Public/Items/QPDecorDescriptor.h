#pragma once

#include "Items/QPBuildingDescriptor.h"
#include "QPDecorDescriptor.generated.h"

/** Stands for a decoration: all of them are one building, which looks as said here. */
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
