#pragma once

#include "Components/PrimitiveComponent.h"
#include "MeshComponent.generated.h"

/** A component that shows a mesh with the mesh's own materials or with others. All functions also work on class templates. */
UCLASS(Abstract)
class ENGINE_API UMeshComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Returns the override material if there is one, otherwise the mesh's own. */
	UMaterialInterface* GetMaterial(int32 slot) const override;
	TArray<UMaterialInterface*> GetMaterials() const;
	/** Null restores the mesh's own material. */
	void SetMaterial(int32 slot, UMaterialInterface* material) override;
	void SetMaterialByName(FName slot, UMaterialInterface* material) override;
	/** Returns -1 if no slot has this name. */
	virtual int32 GetMaterialIndex(FName slot) const { return INDEX_NONE; }
	/** Sets the parameter on all materials. Materials that are not dynamic instances are replaced with one. */
	void SetScalarParameterValueOnMaterials(FName parameter, float value);
	void SetVectorParameterValueOnMaterials(FName parameter, FVector value);
	void SetColorParameterValueOnMaterials(FName parameter, FLinearColor value);

	/** Materials that replace the mesh's own. May be shorter than the number of slots and contain nulls. */
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;

protected:
	/** Returns the mesh's own material in the slot. */
	virtual UMaterialInterface* GetMeshMaterial(int32 slot) const { return nullptr; }

private:
	template <typename Function>
	void ForEachDynamicMaterial(Function&& set);
};
