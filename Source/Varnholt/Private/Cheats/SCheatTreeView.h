#pragma once

#include "Cheats/QPCheatBoardMenuElements.h"
#include "Widgets/Views/STreeView.h"

class SQPCheatBoardWidget;

/** The tree of the cheat board. Typing in it goes on in the search field. */
class SCheatTreeView : public STreeView<TSharedPtr<FCheatMenuElement>>
{
public:
	FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

	SQPCheatBoardWidget* mCheatBoard = nullptr;
};
