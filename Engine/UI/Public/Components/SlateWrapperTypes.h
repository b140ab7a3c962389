#pragma once

#include "Input/Reply.h"
#include "Layout/Visibility.h"
#include "SlateWrapperTypes.generated.h"

// Slate types for content and scripts

/** Visibility of a widget. The values are the same as in EVisibility. */
UENUM(BlueprintType)
enum class ESlateVisibility : uint8
{
	Visible,
	Collapsed,
	Hidden,
	HitTestInvisible,
	SelfHitTestInvisible
};

/** Result of a script's event handler. By default, the event counts as unhandled. */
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
		/** The widget gets as much space as it needs. */
		Automatic,
		/** The widget gets a fraction of the remaining space. */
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
