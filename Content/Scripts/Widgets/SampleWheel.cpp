#include "SampleWheel.h"

#include "Character/QPCharacterPlayer.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "SampleWidgets.h"

static FVector2D GetStickDirection(const UUserWidget& wheel)
{
	const AQPCharacterPlayer* const body = wheel.GetOwningPlayerPawn<AQPCharacterPlayer>();
	return body ? body->GetRadialMenuDirection() : FVector2D::ZeroVector;
}

void USampleWheel::NativeConstruct()
{
	PointedAt = INDEX_NONE;
	OldDirection = GetStickDirection(*this);
	BindStick(true);
	Super::NativeConstruct();
}

void USampleWheel::NativeDestruct()
{
	TakePointedAt();
	BindStick(false);
	Super::NativeDestruct();
}

void USampleWheel::OnEscapePressed_Implementation()
{
	PointedAt = INDEX_NONE;
	Super::OnEscapePressed_Implementation();
}

void USampleWheel::BindStick(bool isBound) const
{
	// Higher than the priority of the contexts that turn the view.
	constexpr int32 Priority = 1000;
	if (AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>())
	{
		player->SetMappingContextBound(StickContext, isBound, Priority);
	}
}

int32 USampleWheel::FindPointedAt() const
{
	const FVector2D direction = GetStickDirection(*this);
	if (direction.IsZero() || direction == OldDirection || Places.IsEmpty() ||
		!UQPBlueprintFunctionLibrary::IsUsingController(GetOwningPlayer()))
	{
		return INDEX_NONE;
	}
	// Y is negative if the stick points up.
	const double turn = FMath::Atan2(direction.X, -direction.Y) / (2. * UE_DOUBLE_PI);
	return (FMath::RoundToInt(turn * Places.Num()) + Places.Num()) % Places.Num();
}

void USampleWheel::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	const FVector2D direction = GetStickDirection(*this);
	OldDirection = direction == OldDirection ? OldDirection : FVector2D::ZeroVector;
	if (direction.IsZero())
	{
		TakePointedAt();
	}
	else if (const int32 place = FindPointedAt(); place != PointedAt)
	{
		PointedAt = place;
		Refresh();
	}
}

void USampleWheel::TakePointedAt()
{
	const int32 place = Exchange(PointedAt, INDEX_NONE);
	// The menu also closes when the player dies. Nothing is chosen then.
	const AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	AQPPlayerController* const player = body && body->IsAliveAndWell() ? GetOwningPlayer<AQPPlayerController>() : nullptr;
	if (player && place != INDEX_NONE)
	{
		Refresh();
		player->ExecuteShortcut(place);
	}
}

void USampleWheel::ShowPlaces(const TArray<FString>& names)
{
	Places = names;
	Refresh();
}

void USampleWheel::Refresh()
{
	TArray<FString> texts;
	for (int32 index = 0; index < Places.Num(); ++index)
	{
		const bool isPointedAt = index == PointedAt;
		if (!Places[index].IsEmpty() || isPointedAt)
		{
			texts.Add(FString::Printf(TEXT("%d: %s%s"), index + 1, Places[index].IsEmpty() ? TEXT("nothing") : *Places[index],
				isPointedAt ? TEXT(" (release the stick to choose it)") : TEXT("")));
		}
	}
	const FText purpose = UQPInputLibrary::FormatStringWithInputActionNames(GetOwningPlayer(), FText::FromString(Purpose), false);
	ShowText(*this, TEXT("Places"),
		purpose.ToString() + (texts.IsEmpty() ? FString(TEXT("nothing")) : FString::Join(texts, TEXT(", "))));
}
