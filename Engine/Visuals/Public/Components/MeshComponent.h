#pragma once

#include "Components/PrimitiveComponent.h"
#include "MeshComponent.generated.h"

/** A component that shows a mesh, in the mesh's own materials or in others. All of it works on class templates too. */
UCLASS(Abstract)
class ENGINE_API UMeshComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** The one put in its place, else the mesh's own. */
	UMaterialInterface* GetMaterial(int32 slot) const override;
	TArray<UMaterialInterface*> GetMaterials() const;
	/** Null shows the mesh's own again. */
	void SetMaterial(int32 slot, UMaterialInterface* material) override;
	void SetMaterialByName(FName slot, UMaterialInterface* material) override;
	/** -1 for a name that no slot has. */
	virtual int32 GetMaterialIndex(FName slot) const { return INDEX_NONE; }
	/** Into every slot; one that holds no dynamic instance yet gets one. */
	void SetScalarParameterValueOnMaterials(FName parameter, float value);
	void SetVectorParameterValueOnMaterials(FName parameter, FVector value);
	void SetColorParameterValueOnMaterials(FName parameter, FLinearColor value);

	/** In place of the mesh's own. May be shorter than the slots and hold nulls; empty when nothing was replaced. */
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;

protected:
	/** What the mesh itself has in the slot. */
	virtual UMaterialInterface* GetMeshMaterial(int32 slot) const { return nullptr; }

private:
	template <typename Function>
	void ForEachDynamicMaterial(Function&& set);
};
