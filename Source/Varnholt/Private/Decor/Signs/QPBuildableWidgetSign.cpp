#include "Decor/Signs/QPBuildableWidgetSign.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Decor/Signs/QPSignDataRemoteCallObject.h"
#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/Structures/QPStandaloneSignHologram.h"
#include "Net/Replication.h"
#include "Saving/ObjectArchivesFName.h"
#include "TimerManager.h"
#include "UObject/PropertyTag.h"
#include "VarnholtLog.h"

AQPBuildableWidgetSign::AQPBuildableWidgetSign()
{
	constexpr float SeenFrom = 75000.f;
	mHologramClass = AQPStandaloneSignHologram::StaticClass();
	mSignProxyPlane = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("ProxyMesh"));
	mSignProxyPlane->SetupAttachment(RootComponent);
	mSignProxyPlane->SetMobility(EComponentMobility::Static);
	mSignProxyPlane->ComponentTags.Add(TEXT("BuildEffectIgnore"));
	mMeshComponentProxy->SetCachedMaxDrawDistance(SeenFrom);
	mAllowColoring = false;
	bForceBuildEffectSolo = true;
}

void AQPBuildableWidgetSign::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableWidgetSign, mDataVersion);
}

// Creation and removal

void AQPBuildableWidgetSign::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	if (HasAuthority())
	{
		InitializeSignPrefabData();
	}
	else
	{
		WaitForClientSubsystemsToInitializeSignPrefabData();
	}
}

void AQPBuildableWidgetSign::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		if (AQPSignSubsystem* const signs = AQPSignSubsystem::Get(GetWorld()))
		{
			signs->RemoveWidgetSign(this);
		}
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	Super::EndPlay(reason);
}

void AQPBuildableWidgetSign::WaitForClientSubsystemsToInitializeSignPrefabData()
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld());
	AQPSignSubsystem* const signs = AQPSignSubsystem::Find(GetWorld());
	if (signs && icons && icons->IsInitialized())
	{
		signs->AddWidgetSign(this);
		InitializeSignPrefabData();
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(
			this, &AQPBuildableWidgetSign::WaitForClientSubsystemsToInitializeSignPrefabData);
	}
}

void AQPBuildableWidgetSign::InitializeSignPrefabData()
{
	// A save or the server may have set the content already.
	if (mSoftActivePrefabLayout.IsNull() && mSignTypeDescriptor)
	{
		TakeDefaults();
	}
	if (HasAuthority() && !IsPlayingBuildEffect())
	{
		FPrefabSignData data;
		GetSignPrefabData(data);
		SetPrefabSignData(data);
	}
}

void AQPBuildableWidgetSign::TakeDefaults()
{
	const UQPSignTypeDescriptor& type = *mSignTypeDescriptor.GetDefaultObject();
	mForegroundColor = type.GetDefaultForegroundColor();
	mBackgroundColor = type.GetDefaultBackgroundColor();
	mAuxilaryColor = type.GetDefaultAuxiliaryColor();
	mTextElementToDataMap = type.GetTextElementNameMap();
	for (const auto& [name, text] : type.GetTextElementLocTextMap())
	{
		if (FString* const known = mTextElementToDataMap.Find(name))
		{
			*known = text.ToString();
		}
	}
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld()))
	{
		for (const auto& [name, icon] : type.GetIconElementNameMap())
		{
			const int32 id = icons->GetIconIDForTexture(icon);
			UE_CLOG(id <= 0, LogSigns, Warning,
				TEXT("Failed to find Texture (%s) in IconLibrary when setting up default prefab values on Sign '%s'!"),
				*GetFullNameSafe(icon), *GetFullName());
			mIconElementToDataMap.Add(name, id);
		}
	}
	const TArray<TSoftClassPtr<UQPSignPrefabWidget>> layouts = type.GetPrefabArray();
	mSoftActivePrefabLayout = layouts.IsEmpty() ? nullptr : layouts[0];
}

void AQPBuildableWidgetSign::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	ShowInNextTick();
}

void AQPBuildableWidgetSign::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	ShowInNextTick();
}

void AQPBuildableWidgetSign::ShowInNextTick()
{
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableWidgetSign::ShowCurrentData);
}

void AQPBuildableWidgetSign::ShowCurrentData()
{
	FPrefabSignData data;
	GetSignPrefabData(data);
	UpdateSignElements(data);
}

// Content

void AQPBuildableWidgetSign::GetSignPrefabData(FPrefabSignData& out_signData) const
{
	out_signData.PrefabLayout = mSoftActivePrefabLayout;
	out_signData.TextElementData = mTextElementToDataMap;
	out_signData.IconElementData = mIconElementToDataMap;
	out_signData.ForegroundColor = mForegroundColor;
	out_signData.BackgroundColor = mBackgroundColor;
	out_signData.AuxiliaryColor = mAuxilaryColor;
	out_signData.Emissive = mEmissive;
	out_signData.Glossiness = mGlossiness;
	out_signData.SignTypeDesc = mSignTypeDescriptor;
}

void AQPBuildableWidgetSign::SetPrefabSignData(FPrefabSignData& signData)
{
	constexpr int32 MaxNewText = 100;
	mHasContent |= signData.bFromServer;
	signData.ClampNumbers();
	// Ignores a layout of another sign type.
	if (!mSignTypeDescriptor || UQPSignTypeDescriptor::FindLayout(mSignTypeDescriptor, signData.PrefabLayout) != INDEX_NONE)
	{
		mSoftActivePrefabLayout = signData.PrefabLayout;
	}
	for (auto& [name, text] : signData.TextElementData)
	{
		FString* const known = mTextElementToDataMap.Find(name);
		text = text.Left(known ? FPrefabSignData::MaxTextLength : MaxNewText);
		(known ? *known : mTextElementToDataMap.Add(name)) = text;
	}
	for (const auto& [name, icon] : signData.IconElementData)
	{
		mIconElementToDataMap.Add(name, icon);
	}
	mForegroundColor = signData.ForegroundColor;
	mBackgroundColor = signData.BackgroundColor;
	mAuxilaryColor = signData.AuxiliaryColor;
	mEmissive = signData.Emissive;
	mGlossiness = signData.Glossiness;

	if (HasAuthority())
	{
		++mDataVersion;
		MarkChanged(mDataVersion);
	}
	else if (!signData.bFromServer)
	{
		if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPSignDataRemoteCallObject>(GetWorld()))
		{
			calls->SendSignData(this, signData);
		}
	}
	// Shows the sign's own data instead of signData, which may not contain all texts and icons.
	ShowCurrentData();
}

void AQPBuildableWidgetSign::AcceptPlayersData(FPrefabSignData& signData) const
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld());
	FPrefabSignData accepted = signData;
	accepted.TextElementData.Empty();
	accepted.IconElementData.Empty();
	const UQPSignTypeDescriptor* const type = mSignTypeDescriptor.GetDefaultObject();
	const TMap<FString, FString> texts = type ? type->GetTextElementNameMap() : TMap<FString, FString>();
	const TMap<FString, UObject*> iconElements = type ? type->GetIconElementNameMap() : TMap<FString, UObject*>();
	for (const auto& [name, text] : signData.TextElementData)
	{
		if (texts.Contains(name))
		{
			accepted.TextElementData.Add(name, text);
		}
	}
	for (const auto& [name, icon] : signData.IconElementData)
	{
		FIconData data;
		const bool isOffered =
			icon <= 0 || (icons && icons->GetIconDataForIconID(icon, data) && UQPSignTypeDescriptor::IsIconOffered(name, data));
		if (isOffered && iconElements.Contains(name))
		{
			accepted.IconElementData.Add(name, FMath::Max(icon, 0));
		}
	}
	signData = MoveTemp(accepted);
}

void AQPBuildableWidgetSign::OnRep_SignDataDirty()
{
	if (AQPSignSubsystem* const signs = HasActorBegunPlay() ? AQPSignSubsystem::Get(GetWorld()) : nullptr)
	{
		signs->NotifySignDataDirty(this);
	}
}

// Clipboard

TSubclassOf<UQPFactoryClipboardSettings> AQPBuildableWidgetSign::GetClipboardSettingsClass_Implementation()
{
	return UQPSignClipboardSettings::StaticClass();
}

TSubclassOf<UObject> AQPBuildableWidgetSign::GetClipboardMappingClass_Implementation()
{
	return UQPSignClipboardSettings::StaticClass();
}

UQPFactoryClipboardSettings* AQPBuildableWidgetSign::CopySettings_Implementation()
{
	UQPSignClipboardSettings* const settings = NewObject<UQPSignClipboardSettings>(GetTransientPackage());
	GetSignPrefabData(settings->mPrefabSignData);
	return settings;
}

bool AQPBuildableWidgetSign::PasteSettings_Implementation(UQPFactoryClipboardSettings* settings)
{
	UQPSignClipboardSettings* const copied = Cast<UQPSignClipboardSettings>(settings);
	if (copied)
	{
		// The settings may come from a sign of another type. Keeps only what this sign can show.
		AcceptPlayersData(copied->mPrefabSignData);
		SetPrefabSignData(copied->mPrefabSignData);
	}
	return copied != nullptr;
}

// Saves and blueprints

void AQPBuildableWidgetSign::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PreSaveGame_Implementation(saveVersion, gameVersion);
	mPrefabTextElementSaveData.Empty();
	for (const auto& [name, text] : mTextElementToDataMap)
	{
		mPrefabTextElementSaveData.Add({name, text});
	}
	mPrefabIconElementSaveData.Empty();
	for (const auto& [name, icon] : mIconElementToDataMap)
	{
		mPrefabIconElementSaveData.Add({name, icon});
	}
}

void AQPBuildableWidgetSign::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (mSoftActivePrefabLayout.IsNull())
	{
		mSoftActivePrefabLayout = mActivePrefabLayout.PrefabLayoutWidget;
	}
	TakeSavedElements();
}

void AQPBuildableWidgetSign::TakeSavedElements()
{
	mTextElementToDataMap.Empty();
	for (const FPrefabTextElementSaveData& text : mPrefabTextElementSaveData)
	{
		mTextElementToDataMap.Add(text.ElementName, text.Text);
	}
	for (const FPrefabIconElementSaveData& icon : mPrefabIconElementSaveData)
	{
		mIconElementToDataMap.Add(icon.ElementName, icon.IconID);
	}
}

void AQPBuildableWidgetSign::PreSerializedToBlueprint()
{
	Super::PreSerializedToBlueprint();
	mGlobalPrefabIconElementSaveData.Empty();
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld()))
	{
		for (const FPrefabIconElementSaveData& icon : mPrefabIconElementSaveData)
		{
			mGlobalPrefabIconElementSaveData.Add({icon.ElementName, icons->ResolveLocalIconId(icon.IconID)});
		}
	}
}

void AQPBuildableWidgetSign::PostSerializedToBlueprint()
{
	Super::PostSerializedToBlueprint();
	mGlobalPrefabIconElementSaveData.Empty();
}

void AQPBuildableWidgetSign::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	if (mSoftActivePrefabLayout.IsNull())
	{
		mSoftActivePrefabLayout = mActivePrefabLayout.PrefabLayoutWidget;
	}
	if (isBlueprintWorld)
	{
		return;
	}
	// Replaces the saved icon IDs, which belong to the blueprint's original world, by the IDs of this world.
	mPrefabIconElementSaveData.Empty();
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld()))
	{
		for (const FGlobalPrefabIconElementSaveData& icon : mGlobalPrefabIconElementSaveData)
		{
			mPrefabIconElementSaveData.Add({icon.ElementName, icons->ResolvePersistentGlobalIconId(icon.IconID)});
		}
	}
	mGlobalPrefabIconElementSaveData.Empty();
	TakeSavedElements();
}

bool FQPSignPrefabLayoutWidgetConversionHelper::SerializeFromMismatchedTag(const FPropertyTag& tag, FArchive& archive)
{
	if (tag.Type == TEXT("SoftObjectProperty") || tag.Type == TEXT("SoftClassProperty"))
	{
		archive << PrefabLayoutWidget;
		return true;
	}
	if (tag.Type != TEXT("ObjectProperty") && tag.Type != TEXT("ClassProperty"))
	{
		return false;
	}
	FSoftObjectPath path;
	if (archive.IsSaveGame())
	{
		FObjectReaderFName::SerializeObjectWithoutLoading(archive, path);
	}
	else
	{
		UObject* layout = nullptr;
		archive << layout;
		path = FSoftObjectPath(layout);
	}
	PrefabLayoutWidget = path;
	return true;
}
