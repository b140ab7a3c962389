#pragma once

#include "Materials/MaterialInterface.h"
#include "MaterialInstance.generated.h"

/** A variant of another material with some values replaced. */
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
