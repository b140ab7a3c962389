#include "Components/Button.h"
#include "Components/EditableText.h"
#include "Components/Image.h"
#include "Components/TextBlock.h"
#include "Engine/Texture2D.h"
#include "Materials/MaterialInterface.h"
#include "Widgets/Images/SImage.h"
#include "Widgets/Input/SButton.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/Text/STextBlock.h"

TSharedRef<SWidget> UButton::RebuildWidget()
{
	const auto tell = [this](auto& event) { return FSimpleDelegate::CreateWeakLambda(this, [&event] { event.Broadcast(); }); };
	MyButton = SNew(SButton)
				   .ButtonStyle(&WidgetStyle)
				   .IsFocusable(IsFocusable)
				   .OnClicked(FOnClicked::CreateWeakLambda(this,
					   [this]
					   {
						   OnClicked.Broadcast();
						   return FReply::Handled();
					   }))
				   .OnPressed(tell(OnPressed))
				   .OnReleased(tell(OnReleased));
	AddAllSlots();
	return MyButton.ToSharedRef();
}

void UButton::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyButton.Reset();
}

void UButton::OnSlotAdded(UPanelSlot* slot)
{
	if (MyButton && slot->Content)
	{
		MyButton->SetContent(slot->Content->TakeWidget());
	}
}

void UButton::OnSlotRemoved(UPanelSlot*)
{
	if (MyButton)
	{
		MyButton->SetContent(SNullWidget::NullWidget);
	}
}

TSharedRef<SWidget> UTextBlock::RebuildWidget()
{
	MyTextBlock = SNew(STextBlock).Font(Font);
	return MyTextBlock.ToSharedRef();
}

void UTextBlock::SynchronizeProperties()
{
	Super::SynchronizeProperties();
	if (MyTextBlock)
	{
		MyTextBlock->SetText(Text);
		MyTextBlock->SetColorAndOpacity(ColorAndOpacity);
	}
}

void UTextBlock::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyTextBlock.Reset();
}

void UTextBlock::SetText(FText InText)
{
	Text = MoveTemp(InText);
	if (MyTextBlock)
	{
		MyTextBlock->SetText(Text);
	}
}

void UTextBlock::SetColorAndOpacity(FSlateColor InColorAndOpacity)
{
	ColorAndOpacity = InColorAndOpacity;
	if (MyTextBlock)
	{
		MyTextBlock->SetColorAndOpacity(ColorAndOpacity);
	}
}

TSharedRef<SWidget> UEditableText::RebuildWidget()
{
	MyEditableText = SNew(SEditableTextBox)
						 .Text(Text)
						 .HintText(HintText)
						 .OnTextChanged(FOnTextChanged::CreateWeakLambda(this,
							 [this](const FText& text)
							 {
								 Text = text;
								 OnTextChanged.Broadcast(text);
							 }))
						 .OnTextCommitted(FOnTextCommitted::CreateWeakLambda(
							 this, [this](const FText& text, ETextCommit::Type how) { OnTextCommitted.Broadcast(text, how); }));
	return MyEditableText.ToSharedRef();
}

void UEditableText::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyEditableText.Reset();
}

FText UEditableText::GetText() const
{
	return MyEditableText ? MyEditableText->GetText() : Text;
}

void UEditableText::SetText(FText InText)
{
	if (MyEditableText)
	{
		MyEditableText->SetText(InText);
	}
	Text = MoveTemp(InText);
}

TSharedRef<SWidget> UImage::RebuildWidget()
{
	return SNew(SImage).Image(&Brush);
}

void UImage::SetBrushFromTexture(UTexture2D* Texture, bool bMatchSize)
{
	Brush.SetResourceObject(Texture);
	if (Texture && bMatchSize)
	{
		Brush.SetImageSize(FVector2D(Texture->GetSizeX(), Texture->GetSizeY()));
	}
}

void UImage::SetBrushFromMaterial(UMaterialInterface* Material)
{
	Brush.SetResourceObject(Material);
}
