#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleWheel.generated.h"

class UInputMappingContext;

/**
 * A round menu. It is there while its key is held, or until something is chosen.
 *
 * The number keys choose. On a gamepad, the right stick does: its directions are the places, the first one ahead and the others clockwise,
 * and the one where it points when its player lets go of it, or of the menu's key, is taken. The pause key takes none.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleWheel : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;
	void OnEscapePressed_Implementation() override;

	/** "1: Iron Ore, 2: Stone". Places without a name are free. */
	void ShowPlaces(const TArray<FString>& names);

private:
	int32 FindPointedAt() const;
	void TakePointedAt();
	void BindStick(bool isBound) const;
	void Refresh();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> StickContext;
	/** Stands before the places, where their names alone do not say what comes of a choice. */
	UPROPERTY(EditDefaultsOnly)
	FString Purpose;
	TArray<FString> Places;
	int32 PointedAt = INDEX_NONE;
	/** Left over from the last menu. It says nothing until the stick moves. */
	FVector2D OldDirection = FVector2D::ZeroVector;
};
