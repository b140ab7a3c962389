#pragma once

#include "UObject/ObjectMacros.h"
#include "QPEquipmentTypes.generated.h"

class UAkAudioEvent;
class UAnimMontage;
class UCameraAnimationSequence;
class UMaterialInterface;

/** Pose of a player's arms with the equipment. */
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

/** Actions of the mouse buttons, for equipment without own input actions. Also used as a bit mask. */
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

/** An animation of player and equipment, with sound and camera animation. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPEquipmentMontage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_1P;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_3P;
	/** Played on the equipment's own meshes. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAnimMontage> Montage_Equipment;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	/** True if AudioEvent3P is played instead of AudioEvent outside of first person. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool bSeparate3PAudioEvent = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UAkAudioEvent> AudioEvent3P;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UCameraAnimationSequence> CameraAnim;
};

/** One of several montages, from which one is chosen at random. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWeightedEquipmentMontage : public FQPEquipmentMontage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float Weight = 1.f;
	/**
	 * If true, the montage is only played if IsEquipmentMontageTagAllowed returns true for FilterMontageTag. InvertFilter reverses this
	 * condition.
	 */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool Filter = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FName FilterMontageTag;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool InvertFilter = false;
	/** Exclusive montages take precedence: if the filters allow any of them, all others are ignored. */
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

/** Sound for unequipping, which has no animation. */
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

/** Materials of one mesh, by material slot. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFirstPersonMaterialArray
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TObjectPtr<UMaterialInterface>> FirstPersonMaterials;
};
