#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPWarningIndicatorRepresentation.generated.h"

/** A mark that can warn: something is wrong with what it stands for. The server finds out, and all machines show it. */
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
	/** Server. Whoever has no colour of its own for the warning leaves the usual one. */
	virtual bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
		PURE_VIRTUAL(IsWarningIndicatorVisible, return false;);

private:
	UPROPERTY()
	bool mIsWarningVisible = false;
	UPROPERTY()
	FLinearColor mWarningIndicatorColor = FLinearColor::White;
};
