#include "Blueprint/UserWidget.h"
#include "Components/WidgetComponent.h"
#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "EngineUtils.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Map/QPMapManager.h"
#include "OldSign.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Saving/ObjectArchivesFName.h"
#include "Saving/SaveCustomVersion.h"
#include "Templates/UniquePtr.h"

#include <gtest/gtest.h>

namespace
{
	template <typename T>
	T& PlaceSign(UWorld* world, const TCHAR* name, double place)
	{
		const FTransform transform(FVector(place, 0, 100));
		T* const sign = world->SpawnActorDeferred<T>(LoadSample<T>(TEXT("Signs"), name), transform);
		sign->FinishSpawning(transform);
		return *sign;
	}
	template <typename T>
	T& FindSign(UWorld* world)
	{
		return **TActorIterator<T>(world);
	}

	/** Adds content with one icon: "Tex_Stars" in "/Stars/". */
	TUniquePtr<FContentFolder> AddIcons(const TCHAR* name)
	{
		TUniquePtr<FContentFolder> folder = MakeUnique<FContentFolder>(*FString::Printf(TEXT("/%s/"), name));
		const FString json = FString(TEXT(R"({
			"Icons": {
				"type": "QPIconLibrary",
				"mIconData": [{ "ID": 1, "Texture": "Tex_NAME", "IconName": "Star", "DisplayNameOverride": true, "IconType": "ESIT_Custom" }]
			},
			"Tex_NAME": { "type": "Texture2D" }
		})"))
								 .Replace(TEXT("NAME"), name);
		folder->Write(TEXT("Icons.json"), TCHAR_TO_UTF8(*json));
		return folder;
	}
	FString GetIconPath(UWorld* world, int32 id)
	{
		const UObject* const icon = AQPIconDatabaseSubsystem::Get(world)->GetIconTextureFromIconID(id);
		return icon ? icon->GetPathName() : FString();
	}
	int32 GetIcon(UWorld* world)
	{
		FPrefabSignData data;
		FindSign<AQPBuildableWidgetSign>(world).GetSignPrefabData(data);
		return data.IconElementData.FindRef(TEXT("Icon"));
	}
	int32 GetMarkerIcon(UWorld* world)
	{
		TArray<FMapMarker> markers;
		AQPMapManager::Get(world)->GetMapMarkers(markers);
		return markers.IsEmpty() ? 0 : markers[0].IconID;
	}
}

TEST(SavedSigns, KeepTheirIconsWhenContentIsRemovedAndAdded)
{
	constexpr int32 InFirstAdded = 65536 + 1;
	constexpr int32 InSecondAdded = 2 * 65536 + 1;
	TUniquePtr<FContentFolder> stars = AddIcons(TEXT("Stars"));
	{
		FSavedWorld world(TEXT("FlatGround"));
		FPrefabSignData data;
		AQPBuildableWidgetSign& sign = PlaceSign<AQPBuildableWidgetSign>(world, TEXT("Build_SmallSign"), 2000);
		sign.GetSignPrefabData(data);
		data.TextElementData.Add(TEXT("Title"), TEXT("To the Stars"));
		data.IconElementData.Add(TEXT("Icon"), InFirstAdded);
		data.ForegroundColor = FLinearColor::Green;
		data.BackgroundColor = FLinearColor::Blue;
		data.AuxiliaryColor = FLinearColor::Red;
		data.Emissive = 2;
		data.Glossiness = 0.5f;
		sign.SetPrefabSignData(data);
		PlaceSign<AQPBuildablePixelSign>(world, TEXT("Build_PixelSign"), 4000).SetPixelColor(7, FLinearColor::Red);
		FMapMarker marker, added;
		marker.IconID = InFirstAdded;
		AQPMapManager::Get(world)->AddNewMapMarker(marker, added);
		EXPECT_EQ(GetIconPath(world, InFirstAdded), TEXT("/Stars/Tex_Stars.Tex_Stars"));
		world.Save(TEXT("WithStars"));
	}
	stars.Reset();
	const TUniquePtr<FContentFolder> others = AddIcons(TEXT("Another"));
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=WithStars"));
		EXPECT_EQ(GetIconPath(world, GetIcon(world)), TEXT("")) << "nobody has that picture now";
		EXPECT_EQ(GetIconPath(world, InSecondAdded), TEXT("/Another/Tex_Another.Tex_Another"));
		world.Save(TEXT("WithoutStars"));
	}
	stars = AddIcons(TEXT("Stars"));
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=WithoutStars"));
	EXPECT_EQ(GetIcon(world), InFirstAdded);
	EXPECT_EQ(GetMarkerIcon(world), InFirstAdded);
	EXPECT_EQ(GetIconPath(world, InFirstAdded), TEXT("/Stars/Tex_Stars.Tex_Stars"));
	EXPECT_EQ(GetIconPath(world, InSecondAdded), TEXT("/Another/Tex_Another.Tex_Another"));

	FPrefabSignData data;
	FindSign<AQPBuildableWidgetSign>(world).GetSignPrefabData(data);
	EXPECT_TRUE(data.TextElementData.FindRef(TEXT("Title")).Equals(TEXT("To the Stars"), ESearchCase::CaseSensitive));
	EXPECT_EQ(data.ForegroundColor, FLinearColor::Green);
	EXPECT_EQ(data.BackgroundColor, FLinearColor::Blue);
	EXPECT_EQ(data.AuxiliaryColor, FLinearColor::Red);
	EXPECT_EQ(data.Emissive, 2);
	EXPECT_EQ(data.Glossiness, 0.5f);
	const AQPBuildablePixelSign& pixels = FindSign<AQPBuildablePixelSign>(world);
	EXPECT_EQ(pixels.GetColorOfPixel(7), FLinearColor::Red);
	EXPECT_EQ(pixels.GetColorOfPixel(6), FLinearColor::Black);

	// Blueprints store an icon in a form that other worlds can resolve.
	const AQPIconDatabaseSubsystem& icons = *AQPIconDatabaseSubsystem::Get(static_cast<UWorld*>(world));
	for (const FIconData& icon : icons.GetAllIconData())
	{
		EXPECT_EQ(icons.ResolvePersistentGlobalIconId(icons.ResolveLocalIconId(icon.ID)), icon.ID);
	}
	EXPECT_EQ(icons.ResolvePersistentGlobalIconId({FSoftObjectPath(TEXT("/Gone/Icons.Icons")), 1}), 0);
	EXPECT_EQ(icons.ResolvePersistentGlobalIconId({FSoftObjectPath(), 5}), 5) << "in the game's own library";
	EXPECT_TRUE(icons.ResolveLocalIconId(-1).IconLibrary.IsNull());
}

TEST(SavedSigns, KeepTheirLayoutEvenIfItIsUnavailable)
{
	const struct
	{
		const TCHAR* Sign;
		const TCHAR* Saved;
		const TCHAR* Shown;
	} cases[] = {{TEXT("Signs/Build_SmallSign"), TEXT("Layout_Picture"), TEXT("Layout_Picture")},
		{TEXT("Signs/Build_Label"), TEXT("Layout_Picture"), TEXT("Layout_Lines")}};
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Sign)));
		FSavedWorld world(TEXT("FlatGround"));
		UOldSign* const old = NewObject<UOldSign>();
		old->mActivePrefabLayout = LoadSample<UObject>(TEXT("Signs"), test.Saved);
		TArray<uint8> bytes;
		FObjectWriterFName(old, bytes, FSaveCustomVersion::LatestVersion);

		AQPBuildableWidgetSign* const sign =
			world->SpawnActorDeferred<AQPBuildableWidgetSign>(LoadSample<AActor>(test.Sign), FTransform());
		FObjectReaderFName(sign, bytes, FSaveCustomVersion::LatestVersion, world, FPackageFileVersion());
		IQPSaveInterface::Execute_PostLoadGame(sign, FSaveCustomVersion::LatestVersion, 0);
		sign->FinishSpawning(FTransform());
		FPrefabSignData data;
		sign->GetSignPrefabData(data);
		EXPECT_EQ(data.PrefabLayout.GetAssetName(), test.Saved + FString(TEXT("_C")));
		data.TextElementData.Add(TEXT("Title"), TEXT("Old"));
		data.ForegroundColor = FLinearColor::White;
		sign->SetPrefabSignData(data);
		const UWidgetComponent* picture = nullptr;
		const AQPSignSubsystem* const signs = AQPSignSubsystem::Get(static_cast<UWorld*>(world));
		world.StepUntil([&] { return (picture = signs->GetWidgetByGUID(sign->GetCurrentSignGUID())) != nullptr; });
		ASSERT_TRUE(picture);
		EXPECT_EQ(picture->GetUserWidgetObject()->GetClass()->GetName(), test.Shown + FString(TEXT("_C")));
	}
}
