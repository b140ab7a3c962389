#pragma once

#include "UObject/ObjectMacros.h"
#include "QPEquipmentTypes.generated.h"

class UAkAudioEvent;
class UAnimMontage;
class UCameraAnimationSequence;
class UMaterialInterface;

/** How a player's arms hold it. */
UENUM(BlueprintType)
enum class EArmEquipment : uint8
{
	AE_None,
	AE_ChainSaw,
	AE_RebarGun,
	AE_BuildGun,
	AE_Detonator,
	AE_ResourceScanner,
	AE_Rifle,
	AE_ColorGun,
	AE_OneHandEquipment,
	AE_Consumables,
	AE_ObjectScanner,
	AE_PortableMiner,
	AE_StunSpear,
	AE_ShockShank,
	AE_ResourceCollector,
	AE_Generic1Hand,
	AE_Generic2Hand,
	AE_BoomBox
};

UENUM(BlueprintType)
enum class EBackEquipment : uint8
{
	BE_None,
	BE_Jetpack
};

/** What the mouse buttons do with equipment that has no keys of its own. Also a mask: a bit for each. */
UENUM(BlueprintType)
enum class EDefaultEquipmentAction : uint8
{
	None = 0,
	PrimaryFire = 1,
	SecondaryFire = 2,
	MAX = 3,
	ALL = 255
};
ENUM_CLASS_FLAGS(EDefaultEquipmentAction)

UENUM(BlueprintType)
enum class EDefaultEquipmentActionEvent : uint8
{
	Pressed,
	Released
};

/** A movement of player and equipment together, with what is heard and how the view moves. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPEquipmentMontage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_1P;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_3P;
	/** For the equipment's own meshes. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_Equipment;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	/** Whoever is not in first person hears the other event. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bSeparate3PAudioEvent = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent3P;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UCameraAnimationSequence> CameraAnim;
};

/** One of several movements, of which one is drawn by lot. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWeightedEquipmentMontage : public FQPEquipmentMontage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float Weight = 1.f;
	/** Only while the equipment allows the tag, or does not allow it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool Filter = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FName FilterMontageTag;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool InvertFilter = false;
	/** While it may be played, only those like it are drawn. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool Exclusive = false;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWeightedEquipmentMontageArray
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FQPWeightedEquipmentMontage> Montages;
};

/** Putting something away is only heard. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FEquipmentUnEquipMontage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bSeparate3PAudioEvent = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent3P;
};

/** The materials of one mesh, slot by slot. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFirstPersonMaterialArray
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TObjectPtr<UMaterialInterface>> FirstPersonMaterials;
};
