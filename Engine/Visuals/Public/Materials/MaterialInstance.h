#pragma once

#include "Materials/MaterialInterface.h"
#include "MaterialInstance.generated.h"

/** Variant of another material. Some of the parameter values are different. */
UCLASS(Abstract)
class ENGINE_API UMaterialInstance : public UMaterialInterface
{
	GENERATED_BODY()

public:
	UMaterial* GetMaterial() override { return Parent ? Parent->GetMaterial() : nullptr; }
	UMaterialInterface* GetParent() const override { return Parent; }

	UPROPERTY()
	TObjectPtr<UMaterialInterface> Parent;
};
