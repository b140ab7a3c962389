#pragma once

#include "Widgets/DeclarativeSyntaxSupport.h"

/** A widget made of one other. */
class ENGINE_API SCompoundWidget : public SWidget
{
public:
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;
	const TSharedPtr<SWidget>& GetContent() const { return Child; }

protected:
	void SetChild(const TSharedPtr<SWidget>& child);

private:
	TSharedPtr<SWidget> Child;
};
