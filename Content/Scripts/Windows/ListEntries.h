#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"
#include "Templates/Function.h"
#include "Templates/SubclassOf.h"

class AActor;
class AQPBuildableFactory;
class AQPCharacterPlayer;
class AQPGamePhaseManager;
class UQPHotbarShortcut;
class UQPInventoryComponent;
class UQPItemDescriptor;
class UQPPowerCircuit;
class USampleListWindow;
struct FItemAmount;
struct FLinearColor;

// What the lists of several windows have in common.

/** "Iron Plate" */
FString GetItemName(TSubclassOf<UQPItemDescriptor> item);
/** What a number of the hotbar takes out. Empty for a free place. */
FString GetShortcutName(const UQPHotbarShortcut* shortcut);
/** "4 Iron Plate", "0.5 m³ Water" */
FString TellAmount(TSubclassOf<UQPItemDescriptor> item, int32 amount);
/** "4 Iron Plate, 20 Iron Screw" */
FString TellItems(const TArray<FItemAmount>& items);
/** The same, with what the player has of those that they have too little of: "20 Iron Screw (you have 4)" */
FString TellPrice(const TArray<FItemAmount>& items, const AQPCharacterPlayer& player, bool isTakenFromPockets = false);
/** Tells the player what of it they lack. Nothing happens while they can pay, or with `isPaidInParts` a part of it. */
void TellWhatIsMissing(const USampleListWindow& window, const FString& ware, TArray<FItemAmount> price, bool isTakenFromPockets,
	bool isPaidInParts = false);
/** What a player can pay with: in the pockets, and in the storage that everybody shares. */
int32 CountOwned(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item);

/** By name: what the player carries, and what players know how to make, with all that it is made of. No buildings. */
TArray<TSubclassOf<UQPItemDescriptor>> FindKnownItems(const USampleListWindow& window, bool withFluids = false);

/** A line for a number. Anything else is refused, with a word about it. */
void AddNumber(
	USampleListWindow& window, const FString& text, const FString& caption, float number, const TFunction<void(float)>& set);
/** A line for a share, which players read and write in percent: 1 is all. */
void AddShare(
	USampleListWindow& window, const FString& text, const FString& caption, float share, const TFunction<void(float)>& set);

/** Nobody has to give things names of their own, but each needs another button: the second one is "Drone Port 2". */
FString TellApart(const FString& name, TMap<FString, int32>& inout_numOfName);

/** Several of many. Choosing one that is among them takes it off again. */
void AddToggles(USampleListWindow& window, const FString& text, const FString& caption, TArray<FString> names,
	TFunctionRef<bool(int32)> isChosen, const TFunction<void(int32)>& toggle);

/** The icons that the world has, by their numbers. */
void AddIconChoice(USampleListWindow& window, const TCHAR* caption, int32 chosen, const TFunction<void(int32)>& choose);
/** "FFC060": red, green and blue. */
FString TellColor(const FLinearColor& color);
/** With a line for such a text, and the colours that have a name. Any other text is refused, with a word about it. */
void AddColorLine(USampleListWindow& window, const FString& text, const TCHAR* caption, const FLinearColor& color,
	const TFunction<void(const FLinearColor&)>& set);

/** What the tower still has to get before the next phase. */
TArray<FItemAmount> GetMissingParts(const AQPGamePhaseManager& phases);

/** Whether the machine works, what it waits for, how fast it is and what power it takes, with all that players set there. */
void ListWork(USampleListWindow& window, AQPBuildableFactory& machine);
/** "30 MW can be made here, and all together want up to 24" */
FString TellGrid(const UQPPowerCircuit& grid);
/** The grid that the thing hangs on, if it does: how much power there is, who wants it, and the fuse. */
void ListGrid(USampleListWindow& window, const AActor& thing);
/** What others call the building, if players can name it. */
void ListName(USampleListWindow& window, AActor& thing);

/** Whether at least one more fits in there. Tells the player if not, and why. */
bool CheckRoom(const USampleListWindow& window, const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item);

/** An entry for each kind of item in it, with a button that moves all of it to the other inventory: "Take Iron Plate". */
void ListItems(USampleListWindow& window, UQPInventoryComponent* inventory, UQPInventoryComponent* other, const TCHAR* verb);

/** What the player has in the pockets that one of these takes, to be put there. */
void ListPockets(
	USampleListWindow& window, const TArray<UQPInventoryComponent*>& inventories, const TCHAR* verb,
	TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isWanted = [](TSubclassOf<UQPItemDescriptor>) { return true; });
inline void ListPockets(USampleListWindow& window, UQPInventoryComponent* inventory, const TCHAR* verb)
{
	ListPockets(window, TArray<UQPInventoryComponent*>{inventory}, verb);
}
