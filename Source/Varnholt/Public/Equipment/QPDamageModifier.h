#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPDamageModifier.generated.h"

class UDamageType;

UENUM(BlueprintType)
enum class EDamageModifierType : uint8
{
	DMT_Multiplicative,
	DMT_Additive
};

/** Changes how much damage of the type DamageType an actor receives. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDamageModifier
{
	GENERATED_BODY()

	static float Apply(EDamageModifierType type, float modifier, float damage)
	{
		return type == EDamageModifierType::DMT_Multiplicative ? damage * modifier : damage + modifier;
	}

	/** Subclasses are not included. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UDamageType> DamageType;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EDamageModifierType DamageModifierType = EDamageModifierType::DMT_Multiplicative;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float DamageModifier = 1.f;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UObject> AppliedBy;
};

/** Changes damage to one bone, for weak spots and armor. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FBoneDamageModifier
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FName BoneName;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EDamageModifierType DamageModifierType = EDamageModifierType::DMT_Multiplicative;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float DamageModifier = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool IncludeChildBones = false;
	/** Damage types that this modifier does not change. Subclasses are not included. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TSubclassOf<UDamageType>> DamageTypesBlackList;
	/** If not empty, the modifier only changes these damage types. Subclasses are not included. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TSubclassOf<UDamageType>> DamageTypesWhiteList;
};
