#pragma once

#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPScannableSettings.generated.h"

class AActor;
class AQPCreature;
class UQPItemDescriptor;

/** Those who can look for one kind of thing. */
USTRUCT()
struct VARNHOLT_API FQPAllowedScanners
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<TSoftClassPtr<AActor>> ActorsAllowedToScan;
};

/** What scanners and radar towers find, beside what players unlock. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPScannableSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPScannableSettings* Get() { return GetDefault<UQPScannableSettings>(); }
	/** The kinds that the scanner can look for from the start. */
	static TArray<TSubclassOf<UQPItemDescriptor>> GetStartingScannableObjects(const UObject* scanner);
	/** Whether scanners warn of such creatures, although they are not of the class that is looked for. */
	static bool IsAdditionalHostileCreature(const UClass* creatureClass);

private:
	UPROPERTY(EditAnywhere, Config)
	TArray<TSoftClassPtr<AQPCreature>> mAdditionalHostileCreatureClasses;
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftClassPtr<UQPItemDescriptor>, FQPAllowedScanners> mStartingScannableObjects;
};
