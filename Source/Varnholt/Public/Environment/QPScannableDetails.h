#pragma once

#include "CoreMinimal.h"
#include "Internationalization/Text.h"
#include "Math/Color.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "QPScannableDetails.generated.h"

class AActor;
class AQPScannableSubsystem;
class UQPSchematic;
class UTexture2D;

/** An object that a scanner has found. Its level does not have to be loaded. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FScannableActorDetails
{
	GENERATED_BODY()

	FVector GetActorLocation() const { return ActorLocation; }

	UPROPERTY(BlueprintReadOnly)
	TSoftObjectPtr<AActor> Actor;
	UPROPERTY(BlueprintReadOnly)
	FVector ActorLocation = FVector::ZeroVector;
};

/** Data that a scanner displays for one kind of object. Used by Blueprints. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FScannableDetails
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UObject> ScannableClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText DisplayText;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FLinearColor ScannerLightColor = FLinearColor::White;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSoftObjectPtr<UTexture2D> Icon;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSoftClassPtr<UQPSchematic> RequiredSchematic;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool PreCacheAllOfType = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool ShouldOverrideDetectionRange = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float NewDetectionRange = 1000.f;
	UPROPERTY(BlueprintReadWrite, Transient)
	int32 NumActorsFound = 1;
};

/** Defines how scanners find one kind of object. Used through default objects. This base class finds items in the world. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPScannableDetails : public UObject
{
	GENERATED_BODY()
public:
	/** Finds the closest object of the class classToScanFor. Returns false if there is none. Server only. */
	virtual bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const;
};

/** Finds drop pods that have not been looted. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsHarddrive : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};

/** Finds spawners of creatures that attack players. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsHostileCreature : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};

/** Finds pickups that grow back. Skips those that were picked up and have not grown back yet. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsRegrowingPickups : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};
