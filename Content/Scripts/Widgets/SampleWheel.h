#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleWheel.generated.h"

class UInputMappingContext;

/**
 * Radial menu. It is open while its key is held, or until the player has chosen an entry.
 *
 * Players choose with the number keys, or with the gamepad's right stick: the first entry is up, the others follow clockwise. Releasing the
 * stick or the menu's key takes the entry that the stick points at. The pause key cancels.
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

	/** Shows the entries, such as "1: Iron Ore, 2: Stone". Leaves out entries without a name. */
	void ShowPlaces(const TArray<FString>& names);

private:
	int32 FindPointedAt() const;
	void TakePointedAt();
	void BindStick(bool isBound) const;
	void Refresh();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> StickContext;
	/** Text before the entries, for menus in which the entries alone do not tell what happens. */
	UPROPERTY(EditDefaultsOnly)
	FString Purpose;
	TArray<FString> Places;
	int32 PointedAt = INDEX_NONE;
	/** Direction of the stick when the menu opened. Ignored until the stick moves, because it may be left over from the last menu. */
	FVector2D OldDirection = FVector2D::ZeroVector;
};
