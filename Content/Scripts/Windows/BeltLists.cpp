// What the windows of sorters offer.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "ListEntries.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"

namespace
{
	FString TellKind(TSubclassOf<UQPItemDescriptor> kind)
	{
		return kind == UQPWildCardDescriptor::StaticClass()       ? FString(TEXT("Anything"))
			   : kind == UQPAnyUndefinedDescriptor::StaticClass() ? FString(TEXT("Whatever no rule names"))
			   : kind == UQPOverflowDescriptor::StaticClass()     ? FString(TEXT("What the others have no room for"))
																  : UQPItemDescriptor::GetItemName(kind).ToString();
	}

	void ListSorter(AQPBuildableSplitterSmart* sorter, USampleListWindow* window)
	{
		// In the order of its outputs, seen along the belt that comes in.
		const TCHAR* const ways[] = {TEXT("straight on"), TEXT("to the right"), TEXT("to the left")};
		const TArray<FSplitterSortRule> rules = sorter->GetSortRules();
		const auto set = [=](const TArray<FSplitterSortRule>& changed)
		{ window->Ask<USampleMachineRequests>()->Server_SetSortRules(sorter, changed); };
		for (int32 index = 0; index < rules.Num(); ++index)
		{
			const FSplitterSortRule& rule = rules[index];
			const bool isSound = rule.OutputIndex >= 0 && rule.OutputIndex < int32(UE_ARRAY_COUNT(ways));
			window->Add(FString::Printf(
							TEXT("%s goes %s"), *TellKind(rule.ItemClass), isSound ? ways[rule.OutputIndex] : TEXT("nowhere")),
				{{FString::Printf(TEXT("Drop rule %d"), index + 1), [=]
					{
						TArray<FSplitterSortRule> changed = rules;
						changed.RemoveAt(index);
						set(changed);
					}}});
		}
		if (rules.IsEmpty())
		{
			window->Add(TEXT("Lets nothing through until you say what goes where"));
		}
		if (rules.Num() >= sorter->GetMaxNumSortRules())
		{
			return;
		}
		TArray<TSubclassOf<UQPItemDescriptor>> kinds = {
			UQPWildCardDescriptor::StaticClass(), UQPAnyUndefinedDescriptor::StaticClass(), UQPOverflowDescriptor::StaticClass()};
		kinds.Append(FindKnownItems(*window));
		for (int32 output = 0; output < int32(UE_ARRAY_COUNT(ways)); ++output)
		{
			USampleListWindow::FChoice choice;
			choice.Caption = FString(TEXT("Send ")) + ways[output];
			for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
			{
				choice.Options.Add(TellKind(kind));
			}
			choice.Choose = [=](int32 chosen)
			{
				TArray<FSplitterSortRule> changed = rules;
				changed.Emplace(kinds[chosen], output);
				set(changed);
			};
			window->AddChoice(FString(TEXT("What else goes ")) + ways[output], MoveTemp(choice));
		}
	}

	const FScriptBodyRegistration Sorters(TEXT("Sorter.ListSettings"), MakeScriptBody(&ListSorter));
}
