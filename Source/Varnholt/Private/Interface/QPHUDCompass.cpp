#include "Camera/PlayerCameraManager.h"
#include "Engine/Texture2D.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "Interface/QPHUD.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Settings/QPMapCompassSettings.h"
#include "VarnholtLog.h"

// The compass. Its entries are added and removed together with the representations on the world's map. Their positions are computed anew in
// each frame.

namespace
{
	/** Angle that the compass strip covers, in degrees. */
	constexpr float StripWidth = 100.f;

	void SetImage(FSlateBrush& brush, UObject* image, const FVector2D& size)
	{
		brush.DrawAs = ESlateBrushDrawType::Image;
		brush.SetImageSize(size);
		brush.SetResourceObject(image);
	}

	/** Returns the material instance that the brush shows. Creates a new one only if the material has changed. */
	UMaterialInstanceDynamic* ShowMaterial(
		FSlateBrush& brush, UMaterialInterface* material, const FVector2D& size, UObject* owner)
	{
		UMaterialInstanceDynamic* instance = Cast<UMaterialInstanceDynamic>(brush.GetResourceObject());
		if (!instance || instance->Parent != material)
		{
			instance = UMaterialInstanceDynamic::Create(material, owner);
		}
		SetImage(brush, instance, size);
		return instance;
	}

	float GetMaxViewDistance(const UQPActorRepresentation& representation)
	{
		const float* const distance =
			UQPMapCompassSettings::Get()->mCompassViewDistances.Find(representation.GetCompassViewDistance());
		return distance ? *distance : TNumericLimits<float>::Max();
	}

	bool IsFilteredOnCompass(const APlayerController* player, const UQPActorRepresentation& representation)
	{
		const AQPActorRepresentationManager* const marks = representation.GetActorRepresentationManager();
		return marks && player &&
			   !marks->GetCompassRepresentationTypeFilter(player->GetPawn(), representation.GetRepresentationType());
	}

	/** Returns the opacity at a position on the compass strip, from 0 (left end) to 1 (right end). Entries fade out toward both ends. */
	float GetCompassAlpha(float offset)
	{
		const float fromEnd = FMath::Min(offset, 1.f - offset);
		const float alpha = fromEnd <= 0.f ? 0.f : fromEnd >= 0.25f ? 1.f : FMath::Pow(fromEnd * 4.f, 0.33f);
		return alpha > 0.001f ? alpha : 0.f;
	}

	void PlaceOnCompass(
		FCompassEntry& entry, APlayerController* player, const FVector& from, const FVector& forward, float deltaSeconds)
	{
		UQPActorRepresentation* const representation = entry.RepresentingActor;
		const FVector way = representation ? representation->GetActorLocation() - from : FVector(entry.Direction, 0.);
		entry.Distance = representation ? float(way.Size()) : entry.FixedDistance;
		entry.bShouldShowName = false;
		entry.Alpha = 0.f;
		if (!entry.bVisible || entry.bFilteredOut || (entry.MaxViewDistance >= 0.f && entry.MaxViewDistance < entry.Distance))
		{
			return;
		}
		if (entry.bNeedsDynamicScale)
		{
			entry.Scale = representation->CalculateCompassRepresentationScale(player, entry.Distance);
		}
		if (entry.bHasEffect)
		{
			entry.EffectTime += deltaSeconds;
			UMaterialInstanceDynamic* const effect = Cast<UMaterialInstanceDynamic>(entry.EffectBrush.GetResourceObject());
			entry.bShowEffect = !effect || representation->UpdateRepresentationCompassEffectMaterial(
											   effect, player, entry.Distance, entry.EffectTime);
		}
		// Positive if the target is to the right of the view. 0 if the target is directly above or below the camera.
		const double angle =
			FMath::RadiansToDegrees(FMath::Atan2(forward.X * way.Y - forward.Y * way.X, forward.X * way.X + forward.Y * way.Y));
		entry.Offset = float(angle) / StripWidth + 0.5f;
		entry.Alpha = entry.bIsImportant ? 1.f : GetCompassAlpha(entry.Offset);
		if (entry.bIsImportant)
		{
			entry.Offset = FMath::Clamp(entry.Offset, 0.01f, 0.99f);
		}
	}
}

// Entries of the compass

void AQPHUD::RegisterCardinalCompassDirections()
{
	for (const FCompassCardinalDirection& direction : UQPMapCompassSettings::Get()->mCompassCardinalDirections)
	{
		FCompassEntry& entry = mCompassEntries.AddDefaulted_GetRef();
		entry.Direction = direction.CardinalDirection;
		entry.FixedDistance = TNumericLimits<float>::Max();
		entry.bCanShowName = false;
		SetImage(entry.Brush, direction.CardinalDirectionTexture.LoadSynchronous(), direction.ImageSize);
		entry.HeightAlignment =
			direction.ImageSize.Y > 0. ? direction.CompassHeightOffset / float(direction.ImageSize.Y) / entry.Scale : 0.f;
	}
}

void AQPHUD::OnSetupBinds()
{
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	if (!marks)
	{
		return;
	}
	mCompassSource = marks;
	marks->mOnActorRepresentationAdded.AddUniqueDynamic(this, &AQPHUD::OnActorRepresentationAdded);
	marks->mOnActorRepresentationRemoved.AddUniqueDynamic(this, &AQPHUD::OnActorRepresentationRemoved);
	marks->mOnActorRepresentationUpdated.AddUniqueDynamic(this, &AQPHUD::OnActorRepresentationUpdated);
	marks->mOnActorRepresentationTypeFilteredOnCompass.AddUniqueDynamic(this, &AQPHUD::OnActorRepresentationFiltered);
	TArray<UQPActorRepresentation*> representations;
	marks->GetAllActorRepresentations(representations);
	for (UQPActorRepresentation* const representation : representations)
	{
		OnActorRepresentationAdded(representation);
	}
}

FCompassEntry* AQPHUD::FindCompassEntry(const UQPActorRepresentation* representation)
{
	return representation ? mCompassEntries.FindByPredicate([representation](const FCompassEntry& entry)
								{ return entry.RepresentingActor == representation; })
						  : nullptr;
}

void AQPHUD::OnActorRepresentationAdded(UQPActorRepresentation* representation)
{
	// OnActorRepresentationUpdated adds the entry if there is none.
	OnActorRepresentationUpdated(representation);
}

void AQPHUD::OnActorRepresentationUpdated(UQPActorRepresentation* representation)
{
	FCompassEntry* entry = FindCompassEntry(representation);
	if (!representation || !representation->GetShouldShowInCompass())
	{
		if (entry)
		{
			entry->bVisible = false;
		}
		return;
	}
	if (!entry)
	{
		entry = &mCompassEntries.AddDefaulted_GetRef();
		entry->RepresentingActor = representation;
		entry->bNeedsDynamicScale = representation->NeedsDynamicCompassRepresentationScale();
		entry->bNeedsDynamicText = representation->NeedsDynamicCompassRepresentationText();
		entry->bFilteredOut = IsFilteredOnCompass(PlayerOwner, *representation);
		SetImage(entry->Brush, nullptr, UQPMapCompassSettings::Get()->mCompassIconSize);
		if (!representation->GetRepresentationCompassMaterial())
		{
			UE_LOG(LogGame, Error, TEXT("Missing compass material for Actor Representation %s"), *representation->GetFullName());
		}
	}
	entry->bVisible = true;
	if (UMaterialInterface* const material = representation->GetRepresentationCompassMaterial())
	{
		representation->UpdateRepresentationCompassMaterial(
			ShowMaterial(entry->Brush, material, UQPMapCompassSettings::Get()->mCompassIconSize, representation), PlayerOwner);
	}
	UMaterialInterface* const effect = representation->GetRepresentationCompassEffectMaterial();
	entry->bHasEffect = effect != nullptr;
	if (effect)
	{
		ShowMaterial(entry->EffectBrush, effect, representation->GetRepresentationCompassEffectSize(), representation);
	}
	else
	{
		entry->EffectBrush.SetResourceObject(nullptr);
	}
	entry->HeightAlignment = representation->GetCompassHeightAlignment();
	entry->bIsImportant = representation->IsImportantCompassRepresentation();
	entry->MaxViewDistance = GetMaxViewDistance(*representation);
	if (const FText text = representation->GetRepresentationText(); !entry->bNeedsDynamicText && !text.IdenticalTo(entry->Text))
	{
		entry->Text = text;
		entry->bTextMetricsValid = false;
	}
}

void AQPHUD::OnActorRepresentationRemoved(UQPActorRepresentation* representation)
{
	if (const FCompassEntry* const entry = FindCompassEntry(representation))
	{
		mCompassEntries.RemoveAt(int32(entry - mCompassEntries.GetData()));
	}
	else if (representation && representation->GetShouldShowInCompass())
	{
		UE_LOG(LogGame, Warning, TEXT("[COMPASS]: Removed called for actor: %s while not beeing an existing entry."),
			*representation->GetName());
	}
}

void AQPHUD::OnActorRepresentationFiltered(ERepresentationType type, bool visible)
{
	for (FCompassEntry& entry : mCompassEntries)
	{
		if (entry.RepresentingActor && entry.RepresentingActor->GetRepresentationType() == type)
		{
			entry.bFilteredOut = !visible;
		}
	}
}

void AQPHUD::SetCompassEntryVisibility(UQPActorRepresentation* representation, bool visible)
{
	if (FCompassEntry* const entry = FindCompassEntry(representation))
	{
		entry->bVisible = visible;
	}
}

// Positions of the entries

void AQPHUD::UpdateCompassData(float deltaSeconds)
{
	if (!mCompassSource.IsValid())
	{
		OnSetupBinds();
	}
	const APlayerCameraManager* const camera = PlayerOwner ? PlayerOwner->PlayerCameraManager : nullptr;
	if (!camera)
	{
		return;
	}
	const APawn* const body = PlayerOwner->GetPawn();
	const APlayerState* const player = body ? body->GetPlayerState() : nullptr;
	if (player && mCompassPlayer != player)
	{
		// Applies the player's saved filters to existing entries, because the player state may arrive after the representations.
		for (FCompassEntry& entry : mCompassEntries)
		{
			entry.bFilteredOut = entry.RepresentingActor && IsFilteredOnCompass(PlayerOwner, *entry.RepresentingActor);
		}
	}
	mCompassPlayer = player;
	const FVector from = camera->GetCameraLocation();
	const FVector forward = FRotator(0., camera->GetCameraRotation().Yaw, 0.).Vector();
	FCompassEntry* named = nullptr;
	for (FCompassEntry& entry : mCompassEntries)
	{
		PlaceOnCompass(entry, PlayerOwner, from, forward, deltaSeconds);
		const float fromMiddle = FMath::Abs(entry.Offset - 0.5f);
		if (entry.Alpha > 0.f && entry.bCanShowName && fromMiddle <= 0.2f &&
			(!named || fromMiddle < FMath::Abs(named->Offset - 0.5f)))
		{
			named = &entry;
		}
	}
	if (!named || !body)
	{
		return;
	}
	named->bShouldShowName = true;
	if (named->bNeedsDynamicText)
	{
		named->Text = named->RepresentingActor->GetDynamicCompassRepresentationText(PlayerOwner, named->Distance);
		named->bTextMetricsValid = false;
	}
}
