#pragma once

#include "Blueprint/UserWidget.h"
#include "Containers/Map.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"
#include "SampleNewsDisplay.generated.h"

class AQPCharacterPlayer;
class AQPSchematicManager;
class UQPItemDescriptor;
class UQPSchematic;

/**
 * Tells players for a while what has come into their pockets, what a purchase has brought to all, and what others say. Content gives it a
 * text for each.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleNewsDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;

private:
	using FCounts = TMap<TSubclassOf<UQPItemDescriptor>, int32>;

	void LookIntoPockets();
	void TellGains();
	void ListenToPurchases();
	void TellChat() const;
	UFUNCTION()
	void TellOfPurchase(TSubclassOf<UQPSchematic> schematic);

	TWeakObjectPtr<AQPCharacterPlayer> Body;
	TWeakObjectPtr<AQPSchematicManager> Purchases;
	/** In the pockets of that body. */
	FCounts Owned;
	/** Since the text was written. */
	FCounts Gained;
	float SecondsUntilLook = 0.f;
	float SecondsSinceGain = 0.f;
	/** 0 while nothing has come that the text does not say. */
	float SecondsUntold = 0.f;
	float SecondsOfNews = 0.f;
};
