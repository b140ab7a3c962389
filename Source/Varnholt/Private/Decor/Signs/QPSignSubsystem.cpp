#include "Decor/Signs/QPSignSubsystem.h"

#include "Components/WidgetComponent.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignDataRemoteCallObject.h"
#include "Decor/Signs/QPSignPixelInstanceManager.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<float> MaxRequestNum(
	TEXT("QP.Signs.MaxRequestNum"), 10.f, TEXT("Set the max number of signs that can request data in a given data request RPC."));

AQPSignSubsystem::AQPSignSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 0.5f;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	SetHidden(false);
}

AQPSignSubsystem* AQPSignSubsystem::Find(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetSignSubsystem() : nullptr;
}

AQPSignSubsystem* AQPSignSubsystem::Get(const UWorld* world)
{
	AQPSignSubsystem* const signs = Find(world);
	UE_CLOG(!signs, LogGame, Error, TEXT("No Sign subsystem found!"));
	return signs;
}

AQPSignSubsystem* AQPSignSubsystem::GetSignSubsystem(const UObject* worldContext)
{
	return Get(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

void AQPSignSubsystem::RemoveWidgetSign(AQPBuildableWidgetSign* sign)
{
	ResolveRemoved(sign, Exchange(sign->mCurrentSignGUID, 0u));
}

// Updating the content of signs on clients

void AQPSignSubsystem::NotifySignDataDirty(AQPBuildableWidgetSign* sign)
{
	if (!HasAuthority() && !Exchange(sign->mIsDataPending, true))
	{
		mPendingSortedSigns.AddDefaulted_GetRef().Sign = sign;
	}
}

void AQPSignSubsystem::NotifySignEdited(AQPBuildableWidgetSign* sign)
{
	sign->mIsEditedSinceRequest = true;
	// Requests the content again, because the server may have refused the change.
	NotifySignDataDirty(sign);
}

void AQPSignSubsystem::UpdateAndSortPendingSigns()
{
	mPendingSortedSigns.RemoveAll([](const FSortedPendingSign& pending) { return !IsValid(pending.Sign.Get()); });
	const APlayerController* const player = GEngine->GetFirstLocalPlayerController(GetWorld());
	if (const APawn* const body = player ? player->GetPawn() : nullptr)
	{
		const FVector place = body->GetActorLocation();
		for (FSortedPendingSign& pending : mPendingSortedSigns)
		{
			pending.DistanceSquared = float(FVector::DistSquared(place, pending.Sign->GetActorLocation()));
		}
	}
	mPendingSortedSigns.Sort();
}

void AQPSignSubsystem::Tick(float dt)
{
	constexpr double LongestWait = 15.;
	Super::Tick(dt);
	if (HasAuthority())
	{
		return;
	}
	if (mHasPendingRequest && GetWorld()->GetRealTimeSeconds() - mRequestTime > LongestWait)
	{
		ForgetRequest();
	}
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	// Minimum real time between two requests, in seconds. The server limits the number of requests per second.
	constexpr double ShortestWait = 0.4;
	const bool isSoon = GetWorld()->GetRealTimeSeconds() - mRequestTime < ShortestWait;
	if (!mHasPendingRequest && !isSoon && state && state->AreClientSubsystemsValid())
	{
		AskForSigns();
	}
}

void AQPSignSubsystem::AskForSigns()
{
	const int32 count = FMath::Min(FMath::CeilToInt(MaxRequestNum.GetValueOnGameThread()), FSignRPC_Data::MaxSigns);
	auto* const calls = UQPRemoteCallObject::FindLocal<UQPSignDataRemoteCallObject>(GetWorld());
	if (count <= 0 || !calls)
	{
		return;
	}
	UpdateAndSortPendingSigns();
	mRequest = FSignRPC_Data();
	for (int32 index = 0; index < FMath::Min(count, mPendingSortedSigns.Num()); ++index)
	{
		AQPBuildableWidgetSign* const sign = mPendingSortedSigns[index].Sign;
		sign->mIsDataPending = false;
		sign->mIsEditedSinceRequest = false;
		mRequest.Signs.Add(sign);
	}
	mPendingSortedSigns.RemoveAt(0, mRequest.Signs.Num());
	if (!mRequest.Signs.IsEmpty())
	{
		mHasPendingRequest = true;
		mRequestTime = GetWorld()->GetRealTimeSeconds();
		calls->Server_RequestSignData(mRequest);
	}
}

void AQPSignSubsystem::ForgetRequest()
{
	mHasPendingRequest = false;
	for (AQPBuildableWidgetSign* const sign : mRequest.Signs)
	{
		if (IsValid(sign))
		{
			NotifySignDataDirty(sign);
		}
	}
}

void AQPSignSubsystem::OnClientDataReceived(const FSignRPC_Data& data)
{
	for (const auto& [sign, signData] : data.SignToDataMap)
	{
		// If the player has changed the sign since the request, the received content is outdated. It is requested again later.
		if (IsValid(sign.Get()) && !sign->mIsEditedSinceRequest)
		{
			FPrefabSignData shown = signData;
			sign->SetPrefabSignData(shown);
		}
	}
	mHasPendingRequest = false;
	mRequest.Signs.Empty();
}

// Pictures of the signs' contents

uint32 AQPSignSubsystem::FindGUID(const FPrefabSignData& look, const UClass* layout, const FIntPoint& drawSize) const
{
	uint32 guid = AQPBuildableWidgetSign::GenerateGUID(look, layout, FVector2D(drawSize.X, drawSize.Y));
	const FMappedSignData* other = mUniqueSignToRenderTargetSetup.Find(guid);
	// Different looks may have the same hash. Searches for an ID that is unused or belongs to this look.
	while (guid == 0 || (other && !(other->DrawSize == drawSize && other->Look.LooksLike(look))))
	{
		other = mUniqueSignToRenderTargetSetup.Find(++guid);
	}
	return guid;
}

bool AQPSignSubsystem::DoesSamePresetExists(uint32 guid, FMappedSignData*& out_preset)
{
	FMappedSignData* const preset = mUniqueSignToRenderTargetSetup.Find(guid);
	out_preset = preset ? preset : out_preset;
	return preset != nullptr;
}

void AQPSignSubsystem::RegisterNewPreset(AQPBuildableWidgetSign* sign, uint32 guid, UWidgetComponent* widgetComponent,
	UMaterialInstanceDynamic* material, const FPrefabSignData& look)
{
	FMappedSignData& preset = mUniqueSignToRenderTargetSetup.Add(guid);
	preset.mMaterialInstance = material;
	preset.mRootWidgetComponent = widgetComponent;
	preset.Look = look;
	preset.DrawSize = sign->mSignDrawSize;
	AddOwner(sign, preset);
}

void AQPSignSubsystem::AddOwner(AQPBuildableWidgetSign* sign, FMappedSignData& preset)
{
	sign->mIndexInOwners = preset.Owners.Add(sign);
}

void AQPSignSubsystem::ResolveRemoved(AQPBuildableWidgetSign* sign, uint32 guid)
{
	const int32 index = Exchange(sign->mIndexInOwners, INDEX_NONE);
	FMappedSignData* const preset = mUniqueSignToRenderTargetSetup.Find(guid);
	if (!preset || index == INDEX_NONE)
	{
		return;
	}
	preset->Owners.RemoveAtSwap(index, 1, false);
	if (preset->Owners.IsValidIndex(index))
	{
		preset->Owners[index]->mIndexInOwners = index;
	}
	if (preset->Owners.IsEmpty())
	{
		preset->mRootWidgetComponent->DestroyComponent();
		mUniqueSignToRenderTargetSetup.Remove(guid);
	}
}

UWidgetComponent* AQPSignSubsystem::GetWidgetByGUID(uint32 guid) const
{
	const FMappedSignData* const preset = mUniqueSignToRenderTargetSetup.Find(guid);
	return preset ? preset->mRootWidgetComponent.Get() : nullptr;
}

// Pixel signs

void AQPSignSubsystem::AddPixelSign(AQPBuildablePixelSign* sign)
{
	if (!sign)
	{
		return;
	}
	TObjectPtr<UQPSignPixelInstanceManager>& manager = mPixelInstanceManagerMap.FindOrAdd(int32(sign->GetPixelSize()));
	if (!manager)
	{
		if (!mSignPixelInstanceActor)
		{
			mSignPixelInstanceActor = GetWorld()->SpawnActor<AActor>();
		}
		manager = NewObject<UQPSignPixelInstanceManager>(mSignPixelInstanceActor);
		manager->SetMobility(EComponentMobility::Static);
		manager->RegisterComponent();
	}
	manager->AddPixelSign(sign);
}

void AQPSignSubsystem::RemovePixelSign(AQPBuildablePixelSign* sign)
{
	const TObjectPtr<UQPSignPixelInstanceManager>* const manager = mPixelInstanceManagerMap.Find(int32(sign->GetPixelSize()));
	if (manager)
	{
		(*manager)->RemovePixelSign(sign->GetSignHandle());
	}
}
