#pragma once

#include "Items/QPEquipmentDescriptor.h"
#include "QPDecorationDescriptor.generated.h"

class UMaterialInstance;

/** A decorative item that players carry and place. The functions accept any item class. */
UCLASS()
class VARNHOLT_API UQPDecorationDescriptor : public UQPEquipmentDescriptor
{
	GENERATED_BODY()
public:
	// Meshes of the item. Decorations without a mesh of their own return the default mesh for items

	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetGroundMesh(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static FVector GetGroundMeshScale(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetMesh1p(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetMesh3p(TSubclassOf<UQPItemDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UMaterialInstance*> GetFirstPersonMaterialInstances(TSubclassOf<UQPItemDescriptor> inClass);
	/** Actor that is spawned when the item is placed. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AActor> GetDecorationActorClass(TSubclassOf<UQPItemDescriptor> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mGroundMesh;
	UPROPERTY(EditDefaultsOnly)
	FVector mGroundMeshScale = FVector::OneVector;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh1p;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh3p;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInstance>> mFirstPersonMaterials;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AActor> mDecorationActorClass;

private:
	static const UQPDecorationDescriptor* FindDecoration(TSubclassOf<UQPItemDescriptor> inClass, const TCHAR* function);
	static UStaticMesh* GetMesh(
		TSubclassOf<UQPItemDescriptor> inClass, TObjectPtr<UStaticMesh> UQPDecorationDescriptor::*mesh, const TCHAR* function);
};
