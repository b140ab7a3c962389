#pragma once

#include "Components/PrimitiveComponent.h"
#include "MeshComponent.generated.h"

/**
 * Base class of components that show a mesh. Each material of the mesh can be replaced. All functions also work on the default object of a
 * class.
 */
UCLASS(Abstract)
class ENGINE_API UMeshComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Returns the override material of a slot, or the mesh's own material if there is none. */
	UMaterialInterface* GetMaterial(int32 slot) const override;
	TArray<UMaterialInterface*> GetMaterials() const;
	/** Sets the material of a slot. Null means that the mesh's own material is used again. */
	void SetMaterial(int32 slot, UMaterialInterface* material) override;
	void SetMaterialByName(FName slot, UMaterialInterface* material) override;
	/** Returns -1 if there is no slot with this name. */
	virtual int32 GetMaterialIndex(FName slot) const { return INDEX_NONE; }
	/** Sets a parameter of all materials. Replaces materials that are not dynamic instances, because they cannot be changed. */
	void SetScalarParameterValueOnMaterials(FName parameter, float value);
	void SetVectorParameterValueOnMaterials(FName parameter, FVector value);
	void SetColorParameterValueOnMaterials(FName parameter, FLinearColor value);

	/** Materials that replace the mesh's own. Null for slots without an override. May be shorter than the number of slots. */
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;

protected:
	/** Returns the material that the mesh itself has in this slot. */
	virtual UMaterialInterface* GetMeshMaterial(int32 slot) const { return nullptr; }

private:
	template <typename Function>
	void ForEachDynamicMaterial(Function&& set);
};
