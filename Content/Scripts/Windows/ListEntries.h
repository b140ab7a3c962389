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
class UQPRecipe;
class USampleListWindow;
struct FItemAmount;
struct FLinearColor;

// List entries and texts that several windows use.

/** Example: "Iron Plate" */
FString GetItemName(TSubclassOf<UQPItemDescriptor> item);
/** Returns the name of the item, building or paint that a hotbar slot selects. Empty for an empty slot. */
FString GetShortcutName(const UQPHotbarShortcut* shortcut);
/** Examples: "4 Iron Plate", "0.5 m³ Water" */
FString TellAmount(TSubclassOf<UQPItemDescriptor> item, int32 amount);
/** Example: "4 Iron Plate, 20 Iron Screw" */
FString TellItems(const TArray<FItemAmount>& items);
/** Example: "2 Iron Screw out of 1 Iron Plate" */
FString TellRecipe(TSubclassOf<UQPRecipe> recipe);
/** Like TellItems, but adds the player's own numbers if one of them is too low: "5 Iron Plate (you have 9), 20 Iron Screw (you have 4)" */
FString TellPrice(const TArray<FItemAmount>& items, const AQPCharacterPlayer& player, bool isTakenFromPockets = false);
/** Shows which items the player lacks. If `isPaidInParts` is true, one of the items is enough to pay. */
void TellWhatIsMissing(const USampleListWindow& window, const FString& ware, TArray<FItemAmount> price, bool isTakenFromPockets,
	bool isPaidInParts = false);
/** Counts the items that the player can pay with: in the pockets and in the shared storage. */
int32 CountOwned(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item);

/** Returns the items that the player carries and the items in all available recipes, sorted by name. Leaves out buildings. */
TArray<TSubclassOf<UQPItemDescriptor>> FindKnownItems(const USampleListWindow& window, bool withFluids = false);

/** Adds a text field for a number. Rejects other input with a message. */
void AddNumber(
	USampleListWindow& window, const FString& text, const FString& caption, float number, const TFunction<void(float)>& set);
/** Adds a text field for a ratio, which players read and write in percent: 1 is 100 %. */
void AddShare(
	USampleListWindow& window, const FString& text, const FString& caption, float share, const TFunction<void(float)>& set);

/** Adds a number to a name that is already used, for example "Drone Port 2". Each button needs a different caption. */
FString TellApart(const FString& name, TMap<FString, int32>& inout_numOfName);

/** Adds a choice in which several options can be active at the same time. Choosing an active option turns it off. */
void AddToggles(USampleListWindow& window, const FString& text, const FString& caption, TArray<FString> names,
	TFunctionRef<bool(int32)> isChosen, const TFunction<void(int32)>& toggle);

/** Adds a choice of all icons in the icon database. `chosen` and the parameter of `choose` are icon IDs. */
void AddIconChoice(USampleListWindow& window, const TCHAR* caption, int32 chosen, const TFunction<void(int32)>& choose);
/** Returns red, green and blue as hexadecimal text, such as "FFC060". */
FString TellColor(const FLinearColor& color);
/** Adds a text field for a color as in TellColor, and a choice of named colors. */
void AddColorLine(USampleListWindow& window, const FString& text, const TCHAR* caption, const FLinearColor& color,
	const TFunction<void(const FLinearColor&)>& set);

/** Returns what the delivery tower still needs for the next phase. */
TArray<FItemAmount> GetMissingParts(const AQPGamePhaseManager& phases);

/** Lists the machine's state, speed, output and power, with the settings that players can change. */
void ListWork(USampleListWindow& window, AQPBuildableFactory& machine);
/** Example: "The generators can make 30 MW, and the machines need up to 24 MW" */
FString TellGrid(const UQPPowerCircuit& grid);
/** Lists the power circuits to which the building is connected: supply, demand and fuse. */
void ListGrid(USampleListWindow& window, const AActor& thing);
/** Lists the building's name if players can change it. */
void ListName(USampleListWindow& window, AActor& thing);

/** Returns true if the inventory has room for at least one item of this kind. Otherwise tells the player the reason. */
bool CheckRoom(const USampleListWindow& window, const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item);

/** Adds buttons that move all items of one kind to `other`. `verb` begins the caption: "Take Iron Plate". */
void ListItems(USampleListWindow& window, UQPInventoryComponent* inventory, UQPInventoryComponent* other, const TCHAR* verb);

/** Lists the items in the player's pockets that one of `inventories` accepts, with buttons that move them there. */
void ListPockets(USampleListWindow& window, const TArray<UQPInventoryComponent*>& inventories, const TCHAR* verb);
inline void ListPockets(USampleListWindow& window, UQPInventoryComponent* inventory, const TCHAR* verb)
{
	ListPockets(window, TArray<UQPInventoryComponent*>{inventory}, verb);
}
