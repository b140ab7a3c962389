#pragma once

#include "Blueprint/UserWidget.h"
#include "Containers/Map.h"
#include "Pause.h"
#include "Templates/SubclassOf.h"
#include "Troubles.h"
#include "UObject/WeakObjectPtr.h"
#include "SampleNewsDisplay.generated.h"

class APlayerController;
class AQPCharacterPlayer;
class AQPGameState;
class AQPSchematicManager;
class UQPItemDescriptor;
class UQPMapArea;
class UQPSchematic;

/**
 * Tells players for a while what has come into their pockets, what is new, and what others say. Content gives it a text for each.
 *
 * Whoever has news calls `Tell`.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleNewsDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	/** On the screen of that player, for a while. The same again only stays longer. Nothing happens when the player sits at another machine. */
	static void Tell(const APlayerController* player, const FString& news);

	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;

private:
	using FCounts = TMap<TSubclassOf<UQPItemDescriptor>, int32>;

	void LookIntoPockets();
	void TellGains();
	void Add(const FString& news);
	void ShowNews();
	void LookForTroubles();
	void LookAtHotbar();
	void TellChangedHotbar(const TArray<FString>& before);
	void Listen();
	void TellChat() const;
	UFUNCTION()
	void TellOfPurchase(TSubclassOf<UQPSchematic> schematic, AQPCharacterPlayer* buyer);
	UFUNCTION()
	void TellOfArea(TSubclassOf<UQPMapArea> area);
	UFUNCTION()
	void TellOfSaving(float timeLeft);
	UFUNCTION()
	void TellOfRestart(float timeLeft);

	TWeakObjectPtr<AQPCharacterPlayer> Body;
	TWeakObjectPtr<AQPSchematicManager> Purchases;
	TWeakObjectPtr<AQPGameState> Game;
	/** The one that the number keys mean. */
	int32 Hotbar = INDEX_NONE;
	/** What each of its places is called. */
	TArray<FString> OnHotbar;
	/** In the pockets of that body. */
	FCounts Owned;
	/** Since the text was written. */
	FCounts Gained;
	FPause Pause;
	float SecondsSinceGain = 0.f;
	/** 0 while nothing has come that the text does not say. */
	float SecondsUntold = 0.f;
	struct FNews
	{
		FString Text;
		float SecondsLeft = 0.f;
	};
	/** The newest comes last. */
	TArray<FNews> News;
	/** Troubles that the player has been told of. */
	TArray<FTrouble> Troubles;
	FPause PauseOfTroubles;
};
