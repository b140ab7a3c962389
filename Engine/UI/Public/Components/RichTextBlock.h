#pragma once

#include "Components/TextBlock.h"
#include "RichTextBlock.generated.h"

/** A text with marks for its looks, kept as it is written. */
UCLASS()
class ENGINE_API URichTextBlock : public UTextBlock
{
	GENERATED_BODY()
};
