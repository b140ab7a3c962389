#pragma once

#include "Input/Reply.h"
#include "Layout/Visibility.h"
#include "SlateWrapperTypes.generated.h"

// What Slate knows, as content and scripts say it.

/** The values of EVisibility. */
UENUM(BlueprintType)
enum class ESlateVisibility : uint8
{
	Visible,
	Collapsed,
	Hidden,
	HitTestInvisible,
	SelfHitTestInvisible
};

/** What a script answers to an event. Unhandled unless it says otherwise. */
USTRUCT(BlueprintType)
struct FEventReply
{
	GENERATED_BODY()

	FEventReply(bool isHandled = false) : NativeReply(isHandled ? FReply::Handled() : FReply::Unhandled()) {}

	FReply NativeReply;
};

UENUM(BlueprintType)
namespace ESlateSizeRule
{
	enum Type : int
	{
		/** As much as it needs. */
		Automatic,
		/** A part of what is left over. */
		Fill
	};
}

USTRUCT(BlueprintType)
struct FSlateChildSize
{
	GENERATED_BODY()

	FSlateChildSize() = default;
	FSlateChildSize(ESlateSizeRule::Type rule) : SizeRule(rule) {}
	bool operator==(const FSlateChildSize&) const = default;

	UPROPERTY(EditAnywhere)
	float Value = 1.f;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<ESlateSizeRule::Type> SizeRule = ESlateSizeRule::Fill;
};
