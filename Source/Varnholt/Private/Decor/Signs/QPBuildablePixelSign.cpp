#include "Decor/Signs/QPBuildablePixelSign.h"

#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

void AQPBuildablePixelSign::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePixelSign, mColorArray);
}

void AQPBuildablePixelSign::BeginPlay()
{
	Super::BeginPlay();
	UE_LOG(LogGame, Log, TEXT("ColorArray Num: %i"), mColorArray.Num());
	if (mColorArray.IsEmpty())
	{
		mColorArray.SetNumZeroed(GetLinearSize() * Channels);
	}
	Appear();
}

void AQPBuildablePixelSign::Appear()
{
	if (AQPSignSubsystem* const signs = AQPSignSubsystem::Find(GetWorld()))
	{
		signs->AddPixelSign(this);
		OnRep_ColorArray();
	}
	else if (!HasAuthority())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildablePixelSign::Appear);
	}
}

void AQPBuildablePixelSign::EndPlay(const EEndPlayReason::Type reason)
{
	AQPSignSubsystem* const signs = reason == EEndPlayReason::Destroyed ? AQPSignSubsystem::Get(GetWorld()) : nullptr;
	if (signs)
	{
		signs->RemovePixelSign(this);
	}
	Super::EndPlay(reason);
}

// Pixels

FTransform AQPBuildablePixelSign::GetPixelTransform(int32 index) const
{
	constexpr double InFront = 10.;
	constexpr double FartherInFront = 20.;
	const FTransform& sign = GetActorTransform();
	const int32 columns = FMath::Max(int32(mPixelDimensions.X), 1);
	const FVector place((index % columns + 0.5 - mPixelDimensions.X * 0.5) * mPixelSize, InFront,
		(index / columns + 0.5 - mPixelDimensions.Y * 0.5) * mPixelSize);
	return FTransform(
		sign.GetRotation(), sign.TransformPosition(place) + sign.GetRotation().RotateVector(FVector(0, FartherInFront, 0)));
}

int32 AQPBuildablePixelSign::GetIndexOfHitPixel(const FVector& location) const
{
	const int32 columns = int32(mPixelDimensions.X);
	const int32 rows = int32(mPixelDimensions.Y);
	if (columns <= 0 || rows <= 0 || mPixelSize <= 0)
	{
		return INDEX_NONE;
	}
	// The pixels are drawn half a pixel too high. The -0.5 corrects this.
	const FVector local = GetActorTransform().InverseTransformPosition(location) / mPixelSize;
	const int32 column = FMath::Clamp(FMath::FloorToInt(float(local.X + mPixelDimensions.X * 0.5)), 0, columns - 1);
	const int32 row = FMath::Clamp(FMath::FloorToInt(float(local.Z + mPixelDimensions.Y * 0.5 - 0.5)), 0, rows - 1);
	return row * columns + column;
}

FColor AQPBuildablePixelSign::GetKeptColor(int32 index) const
{
	const int32 first = index * Channels;
	return index >= 0 && first + Channels <= mColorArray.Num()
			   ? FColor(mColorArray[first], mColorArray[first + 1], mColorArray[first + 2])
			   : FColor(0, 0, 0);
}

FLinearColor AQPBuildablePixelSign::GetColorOfPixel(int32 index) const
{
	constexpr float Share = 1.f / 255.f;
	const FColor* const painted = mPaintedPixels.Find(index);
	const FColor color = painted ? *painted : GetKeptColor(index);
	return FLinearColor(color.R * Share, color.G * Share, color.B * Share);
}

void AQPBuildablePixelSign::SetPixelColor(int32 index, const FLinearColor& color)
{
	constexpr float UntilItIsForgotten = 3.f;
	if (index < 0 || index >= GetLinearSize())
	{
		return;
	}
	const auto toByte = [](float channel) { return uint8(FMath::Clamp(channel, 0.f, 1.f) * 255.f); };
	const FColor bytes(toByte(color.R), toByte(color.G), toByte(color.B));
	if (HasAuthority())
	{
		// Enlarges the array if necessary, because an older save may contain the sign with fewer pixels.
		mColorArray.SetNumZeroed(FMath::Max(mColorArray.Num(), GetLinearSize() * Channels));
		mColorArray[index * Channels] = bytes.R;
		mColorArray[index * Channels + 1] = bytes.G;
		mColorArray[index * Channels + 2] = bytes.B;
		MarkChanged(mColorArray);
	}
	else
	{
		mPaintedPixels.Add(index, bytes);
		GetWorldTimerManager().SetTimer(mPaintedPixelsTimer,
			FTimerDelegate::CreateUObject(this, &AQPBuildablePixelSign::ForgetPaintedPixels), UntilItIsForgotten, false);
	}
	ShowPixel(index);
}

void AQPBuildablePixelSign::ForgetPaintedPixels()
{
	mPaintedPixels.Empty();
	OnRep_ColorArray();
}

void AQPBuildablePixelSign::ShowPixel(int32 index)
{
	if (mPixelInstanceManager)
	{
		mPixelInstanceManager->SetColorDataForPixelIndex(mSignHandle, index, GetColorOfPixel(index));
	}
}

void AQPBuildablePixelSign::OnRep_ColorArray()
{
	for (int32 index = 0; index < GetLinearSize(); ++index)
	{
		const FColor* const painted = mPaintedPixels.Find(index);
		if (painted && *painted == GetKeptColor(index))
		{
			mPaintedPixels.Remove(index);
		}
		ShowPixel(index);
	}
}

// Painting

static FLinearColor GetSwatchColor(
	const UWorld* world, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, const AQPPlayerController* player)
{
	const int32 slot = UQPFactoryCustomizationDescriptor::GetID(swatch);
	const AQPGameState* const state = AQPGameState::Find(world);
	if (state && slot < FFactoryCustomizationColorSlot::CustomID)
	{
		return state->GetBuildingColorDataForSlot(uint8(slot)).PrimaryColor;
	}
	const AQPPlayerState* const playerState = player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
	return playerState ? playerState->GetCustomColorData().PrimaryColor : FLinearColor::Black;
}

bool AQPBuildablePixelSign::CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController)
{
	constexpr float Visible = 0.01f;
	const FLinearColor present = GetColorOfPixel(GetIndexOfHitPixel(hitLocation));
	const FLinearColor wanted = GetSwatchColor(GetWorld(), swatch, playerController);
	return FMath::Abs(present.R - wanted.R) > Visible || FMath::Abs(present.G - wanted.G) > Visible ||
		   FMath::Abs(present.B - wanted.B) > Visible;
}

void AQPBuildablePixelSign::ApplyDeferredColorToBuildable(const FVector& hitLocation,
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController)
{
	if (!mPixelInstanceManager)
	{
		UE_LOG(LogGame, Log, TEXT("No Pixel Instance Manager Found!"));
		return;
	}
	SetPixelColor(GetIndexOfHitPixel(hitLocation), GetSwatchColor(GetWorld(), swatch, playerController));
}
