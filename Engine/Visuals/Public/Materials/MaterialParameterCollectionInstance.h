#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollectionInstance.generated.h"

class UMaterialParameterCollection;

/** Values of a parameter collection in a world. */
UCLASS()
class ENGINE_API UMaterialParameterCollectionInstance : public UObject
{
	GENERATED_BODY()

public:
	void SetCollection(const UMaterialParameterCollection* collection) { Collection = collection; }
	const UMaterialParameterCollection* GetCollection() const { return Collection; }

	/** Returns false if the collection does not declare the name. */
	bool SetScalarParameterValue(FName name, float value);
	bool SetVectorParameterValue(FName name, const FLinearColor& value);
	bool GetScalarParameterValue(FName name, float& outValue) const;
	bool GetVectorParameterValue(FName name, FLinearColor& outValue) const;

private:
	UPROPERTY()
	TObjectPtr<const UMaterialParameterCollection> Collection;
	UPROPERTY()
	TMap<FName, float> ScalarValues;
	UPROPERTY()
	TMap<FName, FLinearColor> VectorValues;
};
