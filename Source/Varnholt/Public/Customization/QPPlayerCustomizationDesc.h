#pragma once

#include "Items/QPItemDescriptor.h"
#include "Math/Transform.h"
#include "QPPlayerCustomizationDesc.generated.h"

class AQPEquipment;
class UMaterialInterface;
class USkeletalMesh;
class UStaticMesh;

/** Something that players choose for their own looks. The class itself is the choice; static functions answer for it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPlayerCustomizationDesc : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	/** Also true without a class, as the next one. */
	UFUNCTION(BlueprintPure)
	static bool IsUnlockedByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc);
	/** Whether players see it before they have it. */
	UFUNCTION(BlueprintPure)
	static bool IsVisibleByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc);
	/** Stands for it where nobody wears it; null for most. */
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
	/** From the socket. */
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

/** Dangles from a chain. */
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
	/** Of the chain. */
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

/** Other materials for one kind of equipment. */
UCLASS()
class VARNHOLT_API UQPPlayerEquipmentSkinCustomizationDesc : public UQPPlayerCustomizationDesc
{
	GENERATED_BODY()
public:
	/** One material for each of the named components. Without a class there are none, and the names stay as they are. */
	UFUNCTION(BlueprintPure)
	static TArray<UMaterialInterface*> GetSkinMaterial(
		TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, bool bFirstPerson, TArray<FName>& ExpectedComponentNames);
	/** Skins without materials fit nothing. */
	UFUNCTION(BlueprintPure)
	static bool IsSkinSupportedForEquipment(
		TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, TSubclassOf<AQPEquipment> TargetEquipment);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPEquipment> EquipmentClass;
	/** As its own player sees it. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> mFirstPersonMaterialData;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> mMaterialData;
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> MeshNames = {TEXT("EquipmentDefaultMesh")};
};
