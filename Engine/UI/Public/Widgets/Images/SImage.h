#pragma once

#include "Styling/SlateBrush.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

/** An image. The brush belongs to the caller, and must exist longer than the widget. */
class SImage : public SWidget
{
	SLATE_BEGIN_ARGS(SImage) {}
	SLATE_ARGUMENT(const FSlateBrush*, Image)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { Image = arguments._Image; }

	void SetImage(const FSlateBrush* image) { Image = image; }

private:
	const FSlateBrush* Image = nullptr;
};
