#pragma once

#include "CoreMinimal.h"
#include "Rendering/SlateRenderTransform.h"
#include "Geometry.generated.h"

/**
 * Location and size of a widget on the screen. They have to be set with SWidget::SetGeometry, because there is no layout that computes
 * them.
 */
USTRUCT(BlueprintType)
struct FGeometry
{
	GENERATED_BODY()

	FGeometry() = default;
	static FGeometry MakeRoot(const FVector2D& localSize, const FSlateRenderTransform& toScreen = FSlateRenderTransform())
	{
		FGeometry geometry;
		geometry.Size = localSize;
		geometry.ToScreen = toScreen;
		return geometry;
	}

	const FVector2D& GetLocalSize() const { return Size; }
	const FVector2D& GetAbsolutePosition() const { return ToScreen.GetTranslation(); }
	FVector2D GetAbsoluteSize() const { return ToScreen.TransformVector(Size); }
	FVector2D LocalToAbsolute(const FVector2D& point) const { return ToScreen.TransformPoint(point); }
	FVector2D AbsoluteToLocal(const FVector2D& point) const
	{
		return ToScreen.GetMatrix().Inverse().TransformVector(point - ToScreen.GetTranslation());
	}
	bool operator==(const FGeometry&) const = default;

private:
	FVector2D Size = FVector2D::ZeroVector;
	FSlateRenderTransform ToScreen;
};
