#pragma once

#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPScannableSettings.generated.h"

class AActor;
class AQPCreature;
class UQPItemDescriptor;

/** Scanner classes that can search for one kind of object. */
USTRUCT()
struct VARNHOLT_API FQPAllowedScanners
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<TSoftClassPtr<AActor>> ActorsAllowedToScan;
};

/** Objects that scanners and radar towers can find in addition to those that players unlock. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPScannableSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPScannableSettings* Get() { return GetDefault<UQPScannableSettings>(); }
	/** Returns the kinds of objects that this scanner can search for before players have unlocked any. */
	static TArray<TSubclassOf<UQPItemDescriptor>> GetStartingScannableObjects(const UObject* scanner);
	/** True if scanners for hostile creatures also find this creature, although it has another base class. */
	static bool IsAdditionalHostileCreature(const UClass* creatureClass);

private:
	UPROPERTY(EditAnywhere, Config)
	TArray<TSoftClassPtr<AQPCreature>> mAdditionalHostileCreatureClasses;
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftClassPtr<UQPItemDescriptor>, FQPAllowedScanners> mStartingScannableObjects;
};
