#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "QPSwatchGroup.generated.h"

class UQPFactoryCustomizationDescriptor_Swatch;
class UWorld;

/** A group of buildings. Players choose a swatch for each group, which new buildings of the group then have. */
UCLASS(Abstract)
class VARNHOLT_API UQPSwatchGroup : public UObject
{
	GENERATED_BODY()
public:
	UQPSwatchGroup();

	/** "N/A" if the class is null. */
	UFUNCTION(BlueprintPure)
	static FText GetGroupName(TSubclassOf<UQPSwatchGroup> inClass);
	/**
	 * Returns the swatch that players have chosen for the group. Otherwise `own`, the building's default. If both are missing, the first of
	 * all swatches.
	 */
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatch(const UWorld* world,
		TSubclassOf<UQPSwatchGroup> inClass, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> own = nullptr);

	UPROPERTY(EditDefaultsOnly)
	FText mGroupName;

protected:
	/** nameKey is an entry of the string table "Customization_Data". */
	explicit UQPSwatchGroup(const TCHAR* nameKey);
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_Standard : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_Standard() : UQPSwatchGroup(TEXT("Categories/Standard")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_Pipeline : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_Pipeline() : UQPSwatchGroup(TEXT("Categories/Pipes")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_Vehicle : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_Vehicle() : UQPSwatchGroup(TEXT("Categories/Vehicles")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_ConcreteFoundation : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_ConcreteFoundation() : UQPSwatchGroup(TEXT("Materials/Foundations/Concrete")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_CoatedConcreteFoundation : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_CoatedConcreteFoundation() : UQPSwatchGroup(TEXT("Materials/Foundations/CoatedConcrete")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_TarnexFoundation : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_TarnexFoundation() : UQPSwatchGroup(TEXT("Materials/Foundations/TARNEX")) {}
};

UCLASS()
class VARNHOLT_API UQPSwatchGroup_ConcreteWall : public UQPSwatchGroup
{
	GENERATED_BODY()
public:
	UQPSwatchGroup_ConcreteWall() : UQPSwatchGroup(TEXT("Materials/Walls/Concrete")) {}
};
