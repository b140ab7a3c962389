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

/** Something that a scanner has found. Its level need not be loaded. */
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

/** What a scanner shows for the things of one kind. For content. */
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

/**
 * How scanners find the things of one kind. An item descriptor names the class, of which no object is ever made; without one, its kind
 * is looked for among the items that lie in the world. See AQPScannableSubsystem::FindClosestObject.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPScannableDetails : public UObject
{
	GENERATED_BODY()
public:
	/** Server. False when there is none. */
	virtual bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const;
};

/** Drop pods from which nobody has taken anything yet. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsHarddrive : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};

/** Places where creatures live that attack players. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsHostileCreature : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};

/** Items that grow back, as far as they have. */
UCLASS()
class VARNHOLT_API UQPScannableDetailsRegrowingPickups : public UQPScannableDetails
{
	GENERATED_BODY()
public:
	bool FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
		FScannableActorDetails& out_object) const override;
};
