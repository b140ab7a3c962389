#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPAttachmentPoint.generated.h"

class AActor;
class UQPAttachmentPointType;

/** Location on a building to which other buildings snap, for example the end of a beam or the spot for a sign. */
USTRUCT()
struct VARNHOLT_API FQPAttachmentPoint
{
	GENERATED_BODY()

	/** Returns true if this point of a preview can attach to `other`. Points without a type attach to all points. */
	bool CanAttachTo(const FQPAttachmentPoint& other) const;

	/** Relative to the building */
	UPROPERTY()
	FTransform RelativeTransform;
	UPROPERTY()
	TSubclassOf<UQPAttachmentPointType> Type;
	UPROPERTY()
	TObjectPtr<AActor> Owner;
};

/** Defines which attachment points fit together. Each type is a class; there are no instances. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPAttachmentPointType : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool CanAttach(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const;
	/** Allows target points without a type, with an allowed type, or with a type of the same native class as this one. */
	virtual bool CanAttach_Implementation(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPAttachmentPointType>> mAllowedAttachmentPointSnapTypes;
};

/** Attachment point at the ends of beams */
UCLASS()
class VARNHOLT_API UQPBeamAttachmentPoint : public UQPAttachmentPointType
{
	GENERATED_BODY()
};
