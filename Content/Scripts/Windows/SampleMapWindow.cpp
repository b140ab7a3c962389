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
	if (!player || !player->PlayerState || frame.GetLocalSize().X <= 0 || frame.GetLocalSize().Y <= 0)
	{
		return Super::NativeOnMouseButtonDown(geometry, event);
	}
	const FVector2D place = frame.AbsoluteToLocal(event.GetScreenSpacePosition()) / frame.GetLocalSize();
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
