// List entries for the windows of sorters.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "ListEntries.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"

namespace
{
	USampleMachineRequests* Ask(const USampleListWindow* window)
	{
		return window->Ask<USampleMachineRequests>();
	}

	FString TellKind(TSubclassOf<UQPItemDescriptor> kind)
	{
		return kind == UQPWildCardDescriptor::StaticClass()       ? FString(TEXT("Anything"))
			   : kind == UQPAnyUndefinedDescriptor::StaticClass() ? FString(TEXT("Everything else"))
			   : kind == UQPOverflowDescriptor::StaticClass()     ? FString(TEXT("Overflow"))
																  : GetItemName(kind);
	}

	// Names of a sorter's outputs by index, as seen in the direction of the incoming belt.
	const TCHAR* const Ways[] = {TEXT("straight ahead"), TEXT("to the right"), TEXT("to the left")};

	/** Lets the player choose an item first, then the output that it goes to. */
	void ListNewRule(USampleListWindow* window, AQPBuildableSplitterSmart* sorter)
	{
		TArray<TSubclassOf<UQPItemDescriptor>> kinds = {
			UQPWildCardDescriptor::StaticClass(), UQPAnyUndefinedDescriptor::StaticClass(), UQPOverflowDescriptor::StaticClass()};
		kinds.Append(FindKnownItems(*window));
		TArray<FString> names;
		for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
		{
			names.Add(TellKind(kind));
		}
		const int32 chosen = window->AddIndex(
			TEXT("Add a rule for an item. Left and right are as seen in the direction of the items"), TEXT("Sort"), names);
		if (!kinds.IsValidIndex(chosen))
		{
			return;
		}
		TArray<USampleListWindow::FButton> buttons;
		for (int32 output = 0; output < int32(UE_ARRAY_COUNT(Ways)); ++output)
		{
			buttons.Add({FString(TEXT("Send ")) + Ways[output], [=, kind = kinds[chosen]] {
							 Ask(window)->Server_AddSortRule(sorter, {kind, output});
						 }});
		}
		window->Add(TellKind(kinds[chosen]), buttons);
	}

	void ListSorter(AQPBuildableSplitterSmart* sorter, USampleListWindow* window)
	{
		// Prevents the window from listing the sorter's buffers, because their items are only passing through.
		sorter->ForEachComponent<UQPInventoryComponent>(
			false, [window](const UQPInventoryComponent* buffer) { window->MarkListed(buffer); });
		const TArray<FSplitterSortRule> rules = sorter->GetSortRules();
		for (int32 index = 0; index < rules.Num(); ++index)
		{
			const FSplitterSortRule& rule = rules[index];
			const bool isSound = rule.OutputIndex >= 0 && rule.OutputIndex < int32(UE_ARRAY_COUNT(Ways));
			window->Add(FString::Printf(
							TEXT("%s goes %s"), *TellKind(rule.ItemClass), isSound ? Ways[rule.OutputIndex] : TEXT("nowhere")),
				{{FString::Printf(TEXT("Remove rule %d"), index + 1), [=] { Ask(window)->Server_RemoveSortRule(sorter, rule); },
					USampleListWindow::EFocus::Closes}});
		}
		if (rules.IsEmpty())
		{
			window->Add(TEXT("There are no rules, so it stops all items. Add a rule"));
		}
		if (rules.Num() < sorter->GetMaxNumSortRules())
		{
			ListNewRule(window, sorter);
		}
	}

	const FScriptBodyRegistration Sorters(TEXT("Sorter.ListSettings"), MakeScriptBody(&ListSorter));
}
