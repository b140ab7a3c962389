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

/** Changes damage of one type, for as long as whoever brought it in leaves it there. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDamageModifier
{
	GENERATED_BODY()

	static float Apply(EDamageModifierType type, float modifier, float damage)
	{
		return type == EDamageModifierType::DMT_Multiplicative ? damage * modifier : damage + modifier;
	}

	/** This very class. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UDamageType> DamageType;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EDamageModifierType DamageModifierType = EDamageModifierType::DMT_Multiplicative;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float DamageModifier = 1.f;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UObject> AppliedBy;
};

/** Changes damage that strikes one bone: a weak spot or armour. */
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
	/** These very classes are let through unchanged. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TSubclassOf<UDamageType>> DamageTypesBlackList;
	/** Unless empty, only these very classes count. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<TSubclassOf<UDamageType>> DamageTypesWhiteList;
};
