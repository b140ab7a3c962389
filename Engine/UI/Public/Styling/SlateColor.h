#pragma once

#include "CoreMinimal.h"
#include "SlateColor.generated.h"

/** Colours that a whole style shares. */
UENUM(BlueprintType)
enum class EStyleColor : uint8
{
	Foreground,
	InvertedForeground,
	Background,
	Select
};

/** A colour of its own, or one that follows the style's table. */
USTRUCT(BlueprintType)
struct ENGINE_API FSlateColor
{
	GENERATED_BODY()

	FSlateColor() = default;
	FSlateColor(const FLinearColor& color) : SpecifiedColor(color) {}
	FSlateColor(EStyleColor entry) : TableEntry(entry), bFollowsTable(true) {}

	FLinearColor GetSpecifiedColor() const;
	/** Keeps the colour that it has now, whatever becomes of the table. */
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
