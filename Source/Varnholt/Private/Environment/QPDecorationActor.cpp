#include "Environment/QPDecorationActor.h"

#include "Character/QPCharacterPlayer.h"
#include "Interface/QPHUD.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPDecorationDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"

void AQPDecorationActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDecorationActor, mDecorationDescriptor);
}

void AQPDecorationActor::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		AQPItemPickup_Spawnable::LetFallFromVehicle(this);
	}
}

void AQPDecorationActor::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		// Decorations and items that stand on this decoration fall to the ground.
		AQPItemPickup_Spawnable::LetFall(GetWorld(), GetComponentsBoundingBox());
	}
	Super::EndPlay(reason);
}

bool AQPDecorationActor::HasRoom(const AQPCharacterPlayer* player) const
{
	UQPInventoryComponent* const inventory = player ? player->GetInventory() : nullptr;
	return inventory && mDecorationDescriptor && inventory->HasEnoughSpaceForStack(FInventoryStack(1, mDecorationDescriptor));
}

void AQPDecorationActor::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	// Always sets the state, because out_useState may still contain that of the previous object.
	out_useState.SetUseState(!mDecorationDescriptor ? nullptr
							 : HasRoom(byCharacter) ? UQPUseState_Valid::StaticClass()
													: UQPUseState_FullInventory::StaticClass());
}

void AQPDecorationActor::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	const AQPPlayerController* const player = byCharacter ? byCharacter->GetQPPlayerController() : nullptr;
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	if (!hud || !hud->GetSelvoMode())
	{
		UQPOutlineComponent::ShowOutlineFor(
			byCharacter, this, HasRoom(byCharacter) ? EOutlineColor::OC_USABLE : EOutlineColor::OC_RED);
	}
}

void AQPDecorationActor::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

FText AQPDecorationActor::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	const auto getPattern = [](const TCHAR* name)
	{ return FText::FromStringTable(TEXT("General_UI"), FString(TEXT("World/DecorationActor/")) + name); };
	const FText item = UQPItemDescriptor::GetItemName(mDecorationDescriptor);
	if (state.State == UQPUseState_Valid::StaticClass())
	{
		return FText::Format(getPattern(TEXT("LookAtDescription/Pattern")), byCharacter->GetUseKeyName(), item);
	}
	return state.State == UQPUseState_FullInventory::StaticClass()
			   ? FText::Format(getPattern(TEXT("NotEnoughSpaceForDecoration/Pattern")), item)
			   : FText();
}
