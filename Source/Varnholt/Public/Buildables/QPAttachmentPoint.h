#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPAttachmentPoint.generated.h"

class AActor;
class UQPAttachmentPointType;

/** A place where other buildings snap onto this one: the end of a beam, the spot for a sign. */
USTRUCT()
struct VARNHOLT_API FQPAttachmentPoint
{
	GENERATED_BODY()

	/** Whether this one, of what a player is about to build, fits there. Without a type it fits everywhere but on itself. */
	bool CanAttachTo(const FQPAttachmentPoint& other) const;

	/** From the owner. */
	UPROPERTY()
	FTransform RelativeTransform;
	UPROPERTY()
	TSubclassOf<UQPAttachmentPointType> Type;
	UPROPERTY()
	TObjectPtr<AActor> Owner;
};

/** Says which points fit together. The class itself is the type; there are no instances. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPAttachmentPointType : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool CanAttach(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const;
	/** Of its own kind, of one of those allowed, or without a type. Types made from the same native one are of one kind. */
	virtual bool CanAttach_Implementation(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPAttachmentPointType>> mAllowedAttachmentPointSnapTypes;
};

/** The ends of beams. */
UCLASS()
class VARNHOLT_API UQPBeamAttachmentPoint : public UQPAttachmentPointType
{
	GENERATED_BODY()
};
