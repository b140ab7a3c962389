#pragma once

#include "Components/TextBlock.h"
#include "RichTextBlock.generated.h"

/** A text with markup. The markup is stored but not interpreted. */
UCLASS()
class ENGINE_API URichTextBlock : public UTextBlock
{
	GENERATED_BODY()
};
