#include "Interface/QPSequencerWidget.h"

#include "Components/InputComponent.h"
#include "Interface/QPPhotoModeManager.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Player/QPPlayerController.h"

void UQPSequencerWidget::NativeConstruct()
{
	Super::NativeConstruct();
	RegisterInputComponent();
	if (!InputComponent)
	{
		return;
	}
	const struct
	{
		FKey Key;
		void (UQPSequencerWidget::*Function)();
		bool IsRepeated = false;
	} keys[] = {
		{EKeys::Right, &UQPSequencerWidget::MoveCursorForward, true},
		{EKeys::Left, &UQPSequencerWidget::MoveCursorBackward, true},
		{EKeys::H, &UQPSequencerWidget::AddCurrentPlayerLocRotFOV},
		{EKeys::J, &UQPSequencerWidget::AddCurrentPlayerLocation},
		{EKeys::K, &UQPSequencerWidget::AddCurrentPlayerRotation},
		{EKeys::L, &UQPSequencerWidget::AddCurrentPlayerFOV},
		{EKeys::O, &UQPSequencerWidget::ToggleMouseControl},
		{EKeys::Delete, &UQPSequencerWidget::DeleteSelectedNodes},
	};
	for (const auto& each : keys)
	{
		InputComponent->BindKey(each.Key, IE_Pressed, this, each.Function);
		if (each.IsRepeated)
		{
			InputComponent->BindKey(each.Key, IE_Repeat, this, each.Function);
		}
		// Consumes the other events of these keys, so that they do not reach the game.
		for (const EInputEvent event : {IE_Released, IE_DoubleClick})
		{
			InputComponent->BindKey(each.Key, event, this, &UQPSequencerWidget::DiscardInput);
		}
	}
}

void UQPSequencerWidget::MoveCursorForward()
{
	if (const AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(this))
	{
		mCurrentFrameTime = FMath::Min(mCurrentFrameTime + FFrameTime(1), manager->GetCurrentSequenceEnd());
		OnCursorMoved();
	}
}

void UQPSequencerWidget::MoveCursorBackward()
{
	if (const AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(this))
	{
		mCurrentFrameTime = FMath::Max(mCurrentFrameTime - FFrameTime(1), manager->GetCurrentSequenceStart());
		OnCursorMoved();
	}
}

void UQPSequencerWidget::AddKey(void (AQPPhotoModeManager::*add)(FFrameTime))
{
	if (AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(this))
	{
		(manager->*add)(mCurrentFrameTime);
		OnSequencerUpdated();
	}
}

void UQPSequencerWidget::AddCurrentPlayerLocation()
{
	AddKey(&AQPPhotoModeManager::AddCurrentPlayerLocation);
}

void UQPSequencerWidget::AddCurrentPlayerRotation()
{
	AddKey(&AQPPhotoModeManager::AddCurrentPlayerRotation);
}

void UQPSequencerWidget::AddCurrentPlayerFOV()
{
	AddKey(&AQPPhotoModeManager::AddCurrentPlayerFOV);
}

void UQPSequencerWidget::AddCurrentPlayerLocRotFOV()
{
	AddKey(&AQPPhotoModeManager::AddCurrentPlayerAllValues);
}

void UQPSequencerWidget::ToggleMouseControl()
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	if (UQPPhotoModeWidget* const photos = player ? player->GetPhotoModeWidget() : nullptr)
	{
		photos->ToggleMouseControl();
	}
}
