#pragma once

#include "Widgets/DeclarativeSyntaxSupport.h"

/** A widget with a single child. */
class ENGINE_API SCompoundWidget : public SWidget
{
public:
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;

protected:
	struct FChildSlot : public TSlotBase<FChildSlot>
	{
		using TSlotBase::TSlotBase;
	};
	SCompoundWidget() : ChildSlot(this) {}

	FChildSlot ChildSlot;
};
