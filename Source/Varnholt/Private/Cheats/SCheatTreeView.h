#pragma once

#include "Cheats/QPCheatBoardMenuElements.h"
#include "Widgets/Views/STreeView.h"

class SQPCheatBoardWidget;

/** The tree of the cheat board. Typed letters go to the filter field. */
class SCheatTreeView : public STreeView<TSharedPtr<FCheatMenuElement>>
{
public:
	FReply OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

	SQPCheatBoardWidget* mCheatBoard = nullptr;
};
