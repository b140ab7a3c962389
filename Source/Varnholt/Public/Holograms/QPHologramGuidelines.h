#pragma once

#include "CoreMinimal.h"
#include "QPHologramGuidelines.generated.h"

/** Kind of object from which a guideline starts */
UENUM()
enum class EGuideLineType : uint8
{
	/** The center of a building */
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

/** Line from a building to a preview that lines up with it */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPHologramGuidelineData
{
	GENERATED_BODY()

	/** Connection or building from which the guideline starts */
	UPROPERTY()
	TObjectPtr<UObject> mGuidelineStartObject;
	/** Connection of the preview, or the preview itself, at which the guideline ends */
	UPROPERTY()
	TObjectPtr<UObject> mGuidelineEndObject;
	/** World transform of the start object */
	FTransform mGuidelineTransform = FTransform::Identity;
	/** Offset from the preview to the connection at which the guideline ends, in world space */
	FVector mOwnConnectionOffset = FVector::ZeroVector;
	EGuideLineType mGuidelineType = EGuideLineType::GLT_Default;
	EGuideLineConnectionType mStartConnectionType = EGuideLineConnectionType::GLCT_None;
	EGuideLineConnectionType mEndConnectionType = EGuideLineConnectionType::GLCT_None;
};

/** Location at which a preview lines up with a guideline */
USTRUCT()
struct VARNHOLT_API FQPHologramGuidelineSnapResult
{
	GENERATED_BODY()

	UPROPERTY()
	FQPHologramGuidelineData mGuideline;
	FVector mSnappedLocation = FVector::ZeroVector;
	bool mDidSnap = false;
};
