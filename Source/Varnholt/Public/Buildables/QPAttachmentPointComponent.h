#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Components/SceneComponent.h"
#include "QPAttachmentPointComponent.generated.h"

/** Defines whether the building, its preview or both get the attachment point. */
UENUM()
enum class EAttachmentPointUsage : uint8
{
	EAPU_Default,
	EAPU_BuildableOnly,
	EAPU_HologramOnly
};

/** Defines an attachment point of a building. The component belongs to the building, or to its AQPDecorationTemplate. */
UCLASS()
class VARNHOLT_API UQPAttachmentPointComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	FQPAttachmentPoint CreateAttachmentPoint(AActor* owner) const { return {GetRelativeTransform(), mType, owner}; }
	EAttachmentPointUsage GetAttachmentPointUsage() const { return mUsage; }

protected:
	UPROPERTY(EditDefaultsOnly)
	EAttachmentPointUsage mUsage = EAttachmentPointUsage::EAPU_Default;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPAttachmentPointType> mType;
};
