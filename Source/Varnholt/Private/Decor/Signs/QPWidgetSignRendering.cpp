#include "Blueprint/UserWidget.h"
#include "Components/StaticMeshComponent.h"
#include "Components/WidgetComponent.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "Engine/AssetManager.h"
#include "Engine/Texture2D.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Engine/World.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "TimerManager.h"

// A widget shows the content of a sign. Its picture becomes part of a material, which all equal signs share. AQPSignSubsystem stores the
// materials. Dedicated servers do none of this.

uint32 AQPBuildableWidgetSign::GenerateGUID(const FPrefabSignData& signData, const UClass* layout, const FVector2D& size)
{
	return HashCombine(
		HashCombine(PointerHash(layout), HashCombine(GetTypeHash(size.X), GetTypeHash(size.Y))), signData.GetGUID());
}

bool AQPBuildableWidgetSign::IsEmissiveOnly(const FPrefabSignData& signData, TSubclassOf<UQPSignPrefabWidget> layout)
{
	constexpr float Visible = 0.01f;
	if (!(signData.Emissive > 0) || !layout || layout.GetDefaultObject()->bContainsIcon)
	{
		return false;
	}
	const FLinearColor& text = signData.ForegroundColor;
	const FLinearColor& ground = signData.BackgroundColor;
	if (FMath::Abs(text.R - ground.R) < Visible && FMath::Abs(text.G - ground.G) < Visible &&
		FMath::Abs(text.B - ground.B) < Visible && FMath::Abs(text.A - ground.A) < Visible)
	{
		return true;
	}
	for (const auto& [name, line] : signData.TextElementData)
	{
		if (!line.IsEmpty())
		{
			return false;
		}
	}
	return true;
}

float AQPBuildableWidgetSign::GetAdjustedEmissiveValue(int32 level) const
{
	constexpr float Emissions[] = {0.f, 1.f, 5.f, 10.f};
	return level >= 0 && level < 4 ? Emissions[level] : 0.f;
}

void AQPBuildableWidgetSign::ConvertToEmissiveOnly(const FPrefabSignData& signData) const
{
	const FLinearColor& color = signData.BackgroundColor;
	mSignProxyPlane->SetMaterial(0, mEmissiveOnlySignMaterial);
	mSignProxyPlane->SetCustomPrimitiveDataVector3(0, FVector(color.R, color.G, color.B));
	mSignProxyPlane->SetCustomPrimitiveDataFloat(3, GetAdjustedEmissiveValue(int32(mEmissive)));
}

void AQPBuildableWidgetSign::UpdateSignElements(const FPrefabSignData& signData)
{
	if (GetNetMode() == NM_DedicatedServer || !mSignTypeDescriptor || mSoftActivePrefabLayout.IsNull())
	{
		return;
	}
	AQPSignSubsystem* const signs = AQPSignSubsystem::Get(GetWorld());
	// If the sign's type no longer offers this layout, shows the type's first layout until the original one is available again.
	const TArray<TSoftClassPtr<UQPSignPrefabWidget>> layouts = UQPSignTypeDescriptor::GetLayouts(mSignTypeDescriptor);
	const TSoftClassPtr<UQPSignPrefabWidget> shown =
		layouts.IsEmpty() || layouts.Contains(mSoftActivePrefabLayout) ? mSoftActivePrefabLayout : layouts[0];
	UClass* const layout = shown.Get();
	if (!layout)
	{
		TWeakObjectPtr<AQPBuildableWidgetSign> self(this);
		UAssetManager::GetStreamableManager().RequestAsyncLoad(
			shown.ToSoftObjectPath(), FStreamableDelegate::CreateLambda(
										  [self, shown]
										  {
											  if (self.IsValid() && shown.Get())
											  {
												  self->ShowCurrentData();
											  }
										  }));
		return;
	}
	if (!signs)
	{
		return;
	}
	if (IsEmissiveOnly(signData, layout))
	{
		ConvertToEmissiveOnly(signData);
		return;
	}
	const uint32 guid = signs->FindGUID(signData, layout, mSignDrawSize);
	FMappedSignData* preset = nullptr;
	const bool isKnown = signs->DoesSamePresetExists(guid, preset);
	if (isKnown)
	{
		// Sets the material even if the preset is the same as before, because the sign may have shown a plain color since.
		mSignProxyPlane->SetMaterial(0, preset->mMaterialInstance);
	}
	if (guid == mCurrentSignGUID)
	{
		return;
	}
	if (isKnown)
	{
		const uint32 old = Exchange(mCurrentSignGUID, guid);
		signs->ResolveRemoved(this, old);
		signs->DoesSamePresetExists(guid, preset);
		signs->AddOwner(this, *preset);
		return;
	}
	signs->ResolveRemoved(this, Exchange(mCurrentSignGUID, 0u));
	if (BuildPreset(*signs, signData, layout, guid))
	{
		mCurrentSignGUID = guid;
		// Binds the timer to the subsystem, because other signs may need the picture after this sign is gone.
		GetWorldTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateWeakLambda(signs, [signs, guid] { DrawPreset(*signs, guid); }));
	}
}

bool AQPBuildableWidgetSign::BuildPreset(AQPSignSubsystem& signs, const FPrefabSignData& signData, UClass* layout, uint32 guid)
{
	const FVector2D drawSize(mSignDrawSize.X, mSignDrawSize.Y);
	UQPSignPrefabWidget* const widget = CreateWidget<UQPSignPrefabWidget>(GetWorld(), layout);
	if (!widget)
	{
		return false;
	}
	widget->mPrefabSignData = signData;
	FVector2D canvas(1, 1);
	UQPSignLibrary::GetCanvasDimensionsFromSignDescriptor(mSignTypeDescriptor, canvas);
	if (canvas.X > 0 && canvas.Y > 0)
	{
		widget->SetRenderScale(drawSize / canvas);
	}
	// The sign's material draws the background, so that it can be animated.
	widget->OnToggleBackground(false);

	UWidgetComponent* const component = NewObject<UWidgetComponent>(&signs);
	component->SetWidget(widget);
	component->SetRelativeLocationAndRotation(FVector(0, 10, 0), FRotator(0, 90, 0).Quaternion());
	component->SetDrawSize(drawSize);
	component->SetMaterial(0, mWidgetMaterial);
	component->SetBlendMode(EWidgetBlendMode::Transparent);
	component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	component->SetOnlyOwnerSee(true);
	// The widget is drawn only once.
	component->PrimaryComponentTick.bStartWithTickEnabled = false;
	component->SetupAttachment(signs.GetRootComponent());
	component->RegisterComponent();
	if (UMaterialInstanceDynamic* const material = component->GetMaterialInstance())
	{
		material->SetScalarParameterValue(TEXT("Emission"), mEmissive);
		material->SetScalarParameterValue(TEXT("Glossiness"), mGlossiness);
		material->SetVectorParameterValue(TEXT("Background"), mBackgroundColor);
	}

	UMaterialInstanceDynamic* const material = UMaterialInstanceDynamic::Create(mDefaultSignMaterial, &signs);
	mSignProxyPlane->SetMaterial(0, material);
	if (material)
	{
		const FVector planeScale = mSignProxyPlane->GetComponentScale();
		material->SetScalarParameterValue(TEXT("SignHeight"), float(planeScale.Y * 100));
		material->SetScalarParameterValue(TEXT("SignWidth"), float(planeScale.X * 100));
		SetupBackground(*material, signData);
	}
	signs.RegisterNewPreset(this, guid, component, material, signData);
	return true;
}

UMaterialInterface* AQPBuildableWidgetSign::GetBackground(const FPrefabSignData& signData) const
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld());
	for (const auto& [name, icon] : signData.IconElementData)
	{
		UMaterialInterface* const material = icons && UQPSignTypeDescriptor::IsBackground(name)
												 ? Cast<UMaterialInterface>(icons->GetIconTextureFromIconID(icon))
												 : nullptr;
		if (material)
		{
			return material;
		}
	}
	return nullptr;
}

void AQPBuildableWidgetSign::SetupBackground(UMaterialInstanceDynamic& material, const FPrefabSignData& signData) const
{
	const UMaterialInterface* const background = GetBackground(signData);
	material.SetScalarParameterValue(TEXT("UseBackgroundTexture"), background ? 1.f : 0.f);
	if (!background)
	{
		return;
	}
	TArray<UTexture*> textures;
	background->GetUsedTextures(textures);
	material.SetTextureParameterValue(TEXT("BackgroundTexture"), textures.IsEmpty() ? nullptr : Cast<UTexture2D>(textures[0]));
	material.SetVectorParameterValue(TEXT("BackgroundTextureColor"), mAuxilaryColor);
	for (const TCHAR* const name :
		{TEXT("Animate"), TEXT("FillMode"), TEXT("FitScale"), TEXT("TileHeight"), TEXT("TileWidth"), TEXT("BackgroundType")})
	{
		float value = 0.f;
		background->GetScalarParameterValue(FName(name), value);
		material.SetScalarParameterValue(name, value);
	}
}

void AQPBuildableWidgetSign::DrawPreset(AQPSignSubsystem& signs, uint32 guid)
{
	constexpr float Second = 1.f;
	FMappedSignData* preset = nullptr;
	if (!signs.DoesSamePresetExists(guid, preset))
	{
		return;
	}
	UWidgetComponent* const component = preset->mRootWidgetComponent;
	component->InitWidget();
	UTextureRenderTarget2D* const renderTarget = component->GetRenderTarget();
	if (renderTarget)
	{
		component->DrawWidgetToRenderTarget(Second);
		if (preset->mMaterialInstance)
		{
			preset->Owners[0]->SetupMaterialInstanceForProxyPlane(preset->mMaterialInstance, renderTarget);
		}
	}
}

void AQPBuildableWidgetSign::SetupMaterialInstanceForProxyPlane(
	UMaterialInstanceDynamic* material, UTextureRenderTarget2D* renderTarget) const
{
	material->SetTextureParameterValue(TEXT("Texture"), renderTarget);
	material->SetVectorParameterValue(TEXT("Background"), mBackgroundColor);
	material->SetScalarParameterValue(TEXT("Emission"), GetAdjustedEmissiveValue(int32(mEmissive)));
	material->SetScalarParameterValue(TEXT("Glossiness"), mGlossiness);
}
