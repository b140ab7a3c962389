#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "QPSwatchGroup.generated.h"

class UQPFactoryCustomizationDescriptor_Swatch;
class UWorld;

/** Buildings that are painted alike when they are new. The players choose a swatch for each group. */
UCLASS(Abstract)
class VARNHOLT_API UQPSwatchGroup : public UObject
{
	GENERATED_BODY()
public:
	UQPSwatchGroup();

	/** "N/A" without a class. */
	UFUNCTION(BlueprintPure)
	static FText GetGroupName(TSubclassOf<UQPSwatchGroup> inClass);
	/** What something new of that group is painted with: as the players chose, else its own swatch, else the first of all. */
	static TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetDefaultSwatch(const UWorld* world,
		TSubclassOf<UQPSwatchGroup> inClass, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> own = nullptr);

	UPROPERTY(EditDefaultsOnly)
	FText mGroupName;

protected:
	/** Named by an entry of the string table "Customization_Data". */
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
