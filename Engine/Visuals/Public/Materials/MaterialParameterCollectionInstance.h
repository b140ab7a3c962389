#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollectionInstance.generated.h"

class UMaterialParameterCollection;

/** Current values of a UMaterialParameterCollection in one world. */
UCLASS()
class ENGINE_API UMaterialParameterCollectionInstance : public UObject
{
	GENERATED_BODY()

public:
	void SetCollection(const UMaterialParameterCollection* collection) { Collection = collection; }
	const UMaterialParameterCollection* GetCollection() const { return Collection; }

	/** Return false if the collection has no parameter with this name. */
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
