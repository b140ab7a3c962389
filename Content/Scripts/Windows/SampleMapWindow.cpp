#include "SampleMapWindow.h"

#include "Components/Image.h"
#include "GameFramework/PlayerState.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"

void USampleMapWindow::NativeConstruct()
{
	Super::NativeConstruct();
	UImage* const picture = Cast<UImage>(GetWidgetFromName(TEXT("Map")));
	AQPMapManager* const map = AQPMapManager::Get(GetOwningPlayer());
	if (picture && map)
	{
		picture->SetBrushFromTexture(map->GetFogOfWarTexture());
	}
}

FReply USampleMapWindow::NativeOnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	const UWidget* const picture = GetWidgetFromName(TEXT("Map"));
	const FGeometry frame = picture ? picture->GetCachedGeometry() : FGeometry();
	AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	const FVector2D place = frame.AbsoluteToLocal(event.GetScreenSpacePosition()) / frame.GetLocalSize();
	// The position is not finite if the widget has no size yet. Positions beside the picture belong to the list.
	const bool isOnPicture = place.X >= 0 && place.X <= 1 && place.Y >= 0 && place.Y <= 1;
	if (!player || !player->PlayerState || !isOnPicture)
	{
		return Super::NativeOnMouseButtonDown(geometry, event);
	}
	if (event.GetEffectingButton() == EKeys::MiddleMouseButton)
	{
		player->SpawnAttentionPingFrom2DLoc(place);
		return FReply::Handled();
	}
	if (event.GetEffectingButton() == EKeys::LeftMouseButton)
	{
		FMapMarker marker;
		FMapMarker added;
		marker.Name = player->PlayerState->GetPlayerName();
		marker.MapMarkerType = ERepresentationType::RT_Stamp;
		marker.CompassViewDistance = ECompassViewDistance::CVD_Far;
		player->AddMapMarkerFrom2DLoc(marker, place, added);
		return FReply::Handled();
	}
	return Super::NativeOnMouseButtonDown(geometry, event);
}
