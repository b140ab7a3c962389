#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Canvas.generated.h"

class UCanvas;
class UFont;

struct FCanvasText
{
	FString Text;
	FVector2D Position;
	FColor Color;
};

/** Writes lines of debug text to a canvas, each below the previous one. */
class ENGINE_API FDisplayDebugManager
{
public:
	void Initialize(UCanvas* canvas, const UFont* font, const FVector2D& position);
	void SetFont(const UFont* font) { Font = font; }
	void SetDrawColor(const FColor& color) { Color = color; }
	/** Writes a line and moves to the next one. */
	void DrawString(const FString& text, float xOffset = 0.f);
	void ShiftYDrawPosition(float distance) { Position.Y += distance; }
	/** If the current column is full, continues at the top of the next column. */
	void AddColumnIfNeeded();

	float GetXPos() const { return float(Position.X); }
	float GetYPos() const { return float(Position.Y); }
	/** Sets the vertical position of the next line. Can be used to write several texts on the same line. */
	void SetYPos(float y) { Position.Y = y; }
	float GetYStep() const;

private:
	UCanvas* Canvas = nullptr;
	const UFont* Font = nullptr;
	FColor Color = FColor::White;
	FVector2D Position = FVector2D::ZeroVector;
	FVector2D Start = FVector2D::ZeroVector;
};

/** A surface on which code can draw. Tests can read the texts that were drawn. */
UCLASS(Transient)
class ENGINE_API UCanvas : public UObject
{
	GENERATED_BODY()

public:
	void SetDrawColor(const FColor& color) { DrawColor = color; }
	/** Returns the height of the text. */
	float DrawText(const UFont* font, const FString& text, float x, float y);
	void K2_DrawLine(const FVector2D& from, const FVector2D& to, float thickness = 1.f, FLinearColor color = FLinearColor::White);
	void K2_DrawBox(
		const FVector2D& position, const FVector2D& size, float thickness = 1.f, FLinearColor color = FLinearColor::White);

	const TArray<FCanvasText>& GetTexts() const { return Texts; }
	void Clear();

	FDisplayDebugManager DisplayDebugManager;
	UPROPERTY()
	int32 SizeX = 0;
	UPROPERTY()
	int32 SizeY = 0;
	FColor DrawColor = FColor::White;

private:
	TArray<FCanvasText> Texts;
	int32 ShapeCount = 0;
};
