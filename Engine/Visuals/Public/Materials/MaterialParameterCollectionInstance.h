#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollectionInstance.generated.h"

class UMaterialParameterCollection;

/** The values of a parameter collection in one world. */
UCLASS()
class ENGINE_API UMaterialParameterCollectionInstance : public UObject
{
	GENERATED_BODY()

public:
	void SetCollection(const UMaterialParameterCollection* collection) { Collection = collection; }
	const UMaterialParameterCollection* GetCollection() const { return Collection; }

	/** False for a name that the collection does not declare. */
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
