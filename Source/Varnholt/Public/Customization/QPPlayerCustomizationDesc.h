#pragma once

#include "Items/QPItemDescriptor.h"
#include "Math/Transform.h"
#include "QPPlayerCustomizationDesc.generated.h"

class AQPEquipment;
class UMaterialInterface;
class USkeletalMesh;
class UStaticMesh;

/**
 * A customization of the player's character, for example a helmet. Each customization is a class, whose properties are read with static
 * functions.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPPlayerCustomizationDesc : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	/** True if players have the customization from the beginning. Also true if the class is null. */
	UFUNCTION(BlueprintPure)
	static bool IsUnlockedByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc);
	/** True if players see the customization before they have unlocked it. */
	UFUNCTION(BlueprintPure)
	static bool IsVisibleByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc);
	/** Mesh of the customization while no player wears it, for example as a pickup. Null for most classes. */
	virtual UStaticMesh* GetRepresentationMesh() const { return nullptr; }

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mIsUnlockedByDefault = true;
	UPROPERTY(EditDefaultsOnly)
	bool mIsVisibleOnDefault = true;
};

UCLASS()
class VARNHOLT_API UQPPlayerHelmetCustomizationDesc : public UQPPlayerCustomizationDesc
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetHelmetMesh(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc);
	/** Offset of the helmet mesh from its socket. */
	UFUNCTION(BlueprintPure)
	static FTransform GetHelmetOffset(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc);
	UFUNCTION(BlueprintPure)
	static TArray<UMaterialInterface*> GetHelmetMaterialOverrides(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc);
	UFUNCTION(BlueprintPure)
	static FName GetHelmetSocketName(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc);
	UStaticMesh* GetRepresentationMesh() const override { return mMesh; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh;
	UPROPERTY(EditDefaultsOnly)
	FTransform mOffset;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> mMaterialOverrides;
	UPROPERTY(EditDefaultsOnly)
	FName SocketName;
};

/** A trinket that hangs from a chain. */
UCLASS()
class VARNHOLT_API UQPPlayerTrinketCustomizationDesc : public UQPPlayerCustomizationDesc
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static USkeletalMesh* GetTrinketChainMesh(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc);
	UFUNCTION(BlueprintPure)
	static FName GetTrinketChainSocketName(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc);
	UFUNCTION(BlueprintPure)
	static UStaticMesh* GetTrinketMesh(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc);
	UFUNCTION(BlueprintPure)
	static FName GetTrinketSocketName(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc);
	UStaticMesh* GetRepresentationMesh() const override { return mTrinketMesh; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mTrinketChainMesh;
	UPROPERTY(EditDefaultsOnly)
	FName mTrinketChainSocketName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mTrinketMesh;
	UPROPERTY(EditDefaultsOnly)
	FName mTrinketSocketName;
};

/** A skin for one class of equipment, which replaces its materials. */
UCLASS()
class VARNHOLT_API UQPPlayerEquipmentSkinCustomizationDesc : public UQPPlayerCustomizationDesc
{
	GENERATED_BODY()
public:
	/** Returns the skin's materials. Sets ExpectedComponentNames to the components that use them, unless the class is null. */
	UFUNCTION(BlueprintPure)
	static TArray<UMaterialInterface*> GetSkinMaterial(
		TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, bool bFirstPerson, TArray<FName>& ExpectedComponentNames);
	/** Returns false if the skin belongs to another class of equipment, or has no materials. */
	UFUNCTION(BlueprintPure)
	static bool IsSkinSupportedForEquipment(
		TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, TSubclassOf<AQPEquipment> TargetEquipment);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPEquipment> EquipmentClass;
	/** Materials that the player who holds the equipment sees. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> mFirstPersonMaterialData;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> mMaterialData;
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> MeshNames = {TEXT("EquipmentDefaultMesh")};
};
