#include "Components/TextRenderComponent.h"

#include "Engine/Font.h"

template <typename T, typename Value>
void UTextRenderComponent::Change(T& member, const Value& value)
{
	member = value;
	MarkRenderStateDirty();
}

void UTextRenderComponent::SetText(const FText& text)
{
	Change(Text, text);
}

void UTextRenderComponent::SetTextMaterial(UMaterialInterface* material)
{
	Change(TextMaterial, material);
}

void UTextRenderComponent::SetMaterial(int32 slot, UMaterialInterface* material)
{
	if (slot == 0)
	{
		SetTextMaterial(material);
	}
}

void UTextRenderComponent::SetFont(UFont* font)
{
	Change(Font, font);
}

void UTextRenderComponent::SetHorizontalAlignment(EHorizTextAligment alignment)
{
	Change(HorizontalAlignment, alignment);
}

void UTextRenderComponent::SetWorldSize(float size)
{
	Change(WorldSize, size);
}
