#pragma once

#include "CoreMinimal.h"
#include "QPHologramGuidelines.generated.h"

/** What makes the line. */
UENUM()
enum class EGuideLineType : uint8
{
	/** The middle of a building. */
	GLT_Default,
	GLT_ConveyorBelt,
	GLT_Pipe
};

UENUM()
enum class EGuideLineConnectionType : uint8
{
	GLCT_None,
	GLCT_Input,
	GLCT_Output,
	GLCT_Any
};

/** A line from something that stands to a preview that lines up with it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPHologramGuidelineData
{
	GENERATED_BODY()

	/** The other building's connection, or the building itself. */
	UPROPERTY()
	TObjectPtr<UObject> mGuidelineStartObject;
	/** The preview's connection, or the preview itself. */
	UPROPERTY()
	TObjectPtr<UObject> mGuidelineEndObject;
	/** Of the start. */
	FTransform mGuidelineTransform = FTransform::Identity;
	/** From the preview to its connection, in world directions. */
	FVector mOwnConnectionOffset = FVector::ZeroVector;
	EGuideLineType mGuidelineType = EGuideLineType::GLT_Default;
	EGuideLineConnectionType mStartConnectionType = EGuideLineConnectionType::GLCT_None;
	EGuideLineConnectionType mEndConnectionType = EGuideLineConnectionType::GLCT_None;
};

/** Where a preview goes to stand on a guideline. */
USTRUCT()
struct VARNHOLT_API FQPHologramGuidelineSnapResult
{
	GENERATED_BODY()

	UPROPERTY()
	FQPHologramGuidelineData mGuideline;
	FVector mSnappedLocation = FVector::ZeroVector;
	bool mDidSnap = false;
};
