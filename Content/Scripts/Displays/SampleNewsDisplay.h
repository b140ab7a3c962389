#pragma once

#include "Blueprint/UserWidget.h"
#include "Containers/Map.h"
#include "Pause.h"
#include "Subsystems/GameInstanceSubsystem.h"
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
 * Remembers how many times as fast as normal the time ran when the player was last told.
 *
 * Does not end with the world, because a loaded game always begins at normal speed.
 */
UCLASS()
class USampleKnownSpeed : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	float Speed = 1.f;
};

/**
 * Shows news for some seconds: items that the player has received, unlocks, chat and messages from `Tell`.
 *
 * The derived Blueprint class contains a text widget for each kind.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleNewsDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	/** Shows the text to the player. Repeating a text only keeps it longer. Does nothing if the player is not local. */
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
	/** Returns false for a truck that is stuck again at the same obstacle. */
	bool IsNew(const FTrouble& trouble);
	void LookAtHotbar();
	void TellChangedHotbar(const TArray<FString>& before);
	void LookAtRights();
	void LookAtTime();
	void LookAtRules();
	/** Returns true for a host without guests, who knows what was changed. */
	bool IsHostAlone() const;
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
	/** Index of the hotbar that the number keys select from. */
	int32 Hotbar = INDEX_NONE;
	/** Name of the shortcut in each slot of that hotbar. */
	TArray<FString> OnHotbar;
	bool IsAdmin = false;
	/** Whether each rule of the world is on, by the ID of its option. Empty until the rules are known. */
	TMap<FString, bool> Rules;
	/** Items in the pockets of `Body`. */
	FCounts Owned;
	/** Items received since the text was last written. */
	FCounts Gained;
	FPause Pause;
	float SecondsSinceGain = 0.f;
	/** Seconds for which `Gained` has items that the text does not show yet. 0 if there are none. */
	float SecondsUntold = 0.f;
	struct FNews
	{
		FString Text;
		float SecondsLeft = 0.f;
	};
	/** The newest entry is the last. */
	TArray<FNews> News;
	/** Problems that the player has been told about. */
	TArray<FTrouble> Troubles;
	/** Texts about problems that come back, and the world time in seconds at which each of them last began. */
	TMap<FString, double> TimesOfReturn;
	FPause PauseOfTroubles;
};
