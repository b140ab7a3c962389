#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPWarningIndicatorRepresentation.generated.h"

/** A representation that can show a warning if there is a problem with its actor. The server decides, and all clients show the warning. */
UCLASS()
class VARNHOLT_API UQPWarningIndicatorRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
public:
	void UpdateRepresentation() override;
	void UpdateRepresentationCompassMaterial(UMaterialInstanceDynamic* material, APlayerController* player) const override;
	void SerializeLooks(FArchive& archive, FNetDeltaSerializeInfo& info) override;

	UFUNCTION(BlueprintPure)
	bool IsWarningIndicatorVisible() const { return mIsWarningVisible; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetWarningIndicatorColor() const { return mWarningIndicatorColor; }

protected:
	/** Server only. Leaves out_color unchanged if there is no special color for this warning. */
	virtual bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
		PURE_VIRTUAL(IsWarningIndicatorVisible, return false;);

private:
	UPROPERTY()
	bool mIsWarningVisible = false;
	UPROPERTY()
	FLinearColor mWarningIndicatorColor = FLinearColor::White;
};
