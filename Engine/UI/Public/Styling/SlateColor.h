#pragma once

#include "CoreMinimal.h"
#include "SlateColor.generated.h"

/** Entries of the color table that all styles use. */
UENUM(BlueprintType)
enum class EStyleColor : uint8
{
	Foreground,
	InvertedForeground,
	Background,
	Select
};

/** A fixed color, or an entry of the style's color table. */
USTRUCT(BlueprintType)
struct ENGINE_API FSlateColor
{
	GENERATED_BODY()

	FSlateColor() = default;
	FSlateColor(const FLinearColor& color) : SpecifiedColor(color) {}
	FSlateColor(EStyleColor entry) : TableEntry(entry), bFollowsTable(true) {}

	FLinearColor GetSpecifiedColor() const;
	/** Replaces a reference to the color table with the current color. Later changes of the table have no effect. */
	void Unlink();
	bool operator==(const FSlateColor& other) const;

private:
	UPROPERTY(EditAnywhere)
	FLinearColor SpecifiedColor = FLinearColor::White;
	UPROPERTY(EditAnywhere)
	EStyleColor TableEntry = EStyleColor::Foreground;
	UPROPERTY(EditAnywhere)
	bool bFollowsTable = false;
};
