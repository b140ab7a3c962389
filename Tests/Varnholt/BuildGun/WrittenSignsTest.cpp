#include "Blueprint/UserWidget.h"
#include "BuildingPlayers.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/RichTextBlock.h"
#include "Components/WidgetComponent.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignDataRemoteCallObject.h"
#include "Decor/Signs/QPSignPrefabWidget.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Engine/NetConnection.h"
#include "Engine/Texture2D.h"
#include "Framework/QPGameState.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Mangle.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "UObject/CoreNet.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>

namespace
{
	/** Ann has a sign within reach. Her connection is bad. */
	class WrittenSigns : public FBuildingPlayersTest
	{
	protected:
		WrittenSigns() { Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f}); }

		template <typename T>
		T* PlaceSign(const TCHAR* name, const FVector& place) const
		{
			const FTransform transform(place);
			T* const sign = Bench.Server->SpawnActorDeferred<T>(LoadSample<T>(TEXT("Signs"), name), transform);
			sign->FinishSpawning(transform);
			return sign;
		}
		AQPBuildableWidgetSign* PlaceBoard(const FVector& aside = FVector::ZeroVector) const
		{
			return PlaceSign<AQPBuildableWidgetSign>(
				TEXT("Build_SmallSign"), GetBody(Ann)->GetActorLocation() + FVector(150, 0, 0) + aside);
		}
		static FPrefabSignData GetData(const AQPBuildableWidgetSign* sign)
		{
			FPrefabSignData data;
			sign->GetSignPrefabData(data);
			return data;
		}
		static void Write(AQPBuildableWidgetSign* sign, const TCHAR* title)
		{
			FPrefabSignData data = GetData(sign);
			data.TextElementData.Add(TEXT("Title"), title);
			sign->SetPrefabSignData(data);
		}
		/** Returns the text of the sign as its picture shows it. */
		FString Read(const FNetMachine& player, AQPBuildableWidgetSign* original) const
		{
			const AQPBuildableWidgetSign* const sign = Bench.FindCopy(player, original);
			const AQPSignSubsystem* const signs = AQPSignSubsystem::Get(player);
			const UWidgetComponent* const picture = sign ? signs->GetWidgetByGUID(sign->GetCurrentSignGUID()) : nullptr;
			const UQPSignPrefabWidget* const layout = picture ? Cast<UQPSignPrefabWidget>(picture->GetDrawnWidget()) : nullptr;
			const URichTextBlock* const title = layout ? layout->GetNameToTextWidgetMap().FindRef(TEXT("Title")) : nullptr;
			return title ? title->GetText().ToString() : FString();
		}
		bool Shows(const FNetMachine& player, AQPBuildableWidgetSign* original, const TCHAR* title) const
		{
			return Read(player, original).Equals(title, ESearchCase::CaseSensitive);
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(WrittenSigns, ShowTheExactTextToAllPlayers)
{
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPBuildableWidgetSign* const sign = PlaceBoard();
	AQPBuildableWidgetSign* const other = PlaceBoard(FVector(0, 400, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, sign, TEXT("Sign")) && Shows(ben, other, TEXT("Sign")); }));
	const AQPSignSubsystem* const signs = AQPSignSubsystem::Get(ben);
	EXPECT_EQ(signs->GetNumPresets(), 1) << "they share one picture";
	const UUserWidget* const picture = signs->GetWidgetByGUID(Bench.FindCopy(ben, sign)->GetCurrentSignGUID())->GetDrawnWidget();
	const FProperty* const transform = FindFProperty<FProperty>(picture->GetClass(), TEXT("RenderTransform"));
	EXPECT_EQ(transform->ContainerPtrToValuePtr<FWidgetTransform>(picture)->Scale, FVector2D(1.5)) << "it fills the sign";

	for (const TCHAR* const title : {TEXT("Exit"), TEXT("EXIT"), TEXT("Ausgang \u00e4\u4e2d"), TEXT("")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(title)));
		Ann.Do([&] { Write(Bench.FindCopy(Ann, sign), title); });
		EXPECT_TRUE(Bench.StepUntil([&] { return Shows(ben, sign, title) && Shows(Ann, sign, title); }));
	}
	Ann.Do([&] { Write(Bench.FindCopy(Ann, sign), TEXT("Exit")); });
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(ben, sign, TEXT("Exit")); }));
	EXPECT_TRUE(Shows(ben, other, TEXT("Sign")));
	FNetMachine& cid = Join(TEXT("Cid"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(cid, sign, TEXT("Exit")) && Shows(cid, other, TEXT("Sign")); }));
	sign->Destroy();
	other->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return AQPSignSubsystem::Get(cid)->GetNumPresets() == 0; })) << "nobody has those looks";
}

TEST_F(WrittenSigns, FastEditsAreNotOverwrittenByOlderUpdates)
{
	AQPBuildableWidgetSign* const sign = PlaceBoard();
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, sign, TEXT("Sign")); }));
	AQPBuildableWidgetSign* const copy = Bench.FindCopy(Ann, sign);
	FString wanted;
	for (int32 letter = 0; letter < 12; ++letter)
	{
		// Each change starts from the text that Ann sees at that moment.
		wanted.AppendChar(TCHAR(u'a' + letter));
		Ann.Do([&] { Write(copy, *(GetData(copy).TextElementData.FindRef(TEXT("Title")).Right(letter) + wanted.Right(1))); });
		Bench.Step(7);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return GetData(sign).TextElementData.FindRef(TEXT("Title")) == wanted; }))
		<< testing::PrintToString(GetData(sign).TextElementData.FindRef(TEXT("Title")));
	Bench.Step(100);
	EXPECT_TRUE(Shows(Ann, sign, *wanted));
}

TEST_F(WrittenSigns, ShowTheSameToAllAfterSimultaneousEdits)
{
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPBuildableWidgetSign* const sign = PlaceBoard();
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, sign, TEXT("Sign")) && Shows(ben, sign, TEXT("Sign")); }));
	for (const TCHAR* const title : {TEXT("First"), TEXT("Second")})
	{
		Ann.Do([&] { Write(Bench.FindCopy(Ann, sign), title); });
		ben.Do([&] { Write(Bench.FindCopy(ben, sign), *(FString(title) + TEXT(" of Ben"))); });
	}
	Bench.Step(200);
	EXPECT_TRUE(GetData(sign).TextElementData.FindRef(TEXT("Title")).StartsWith(TEXT("Second")));
	EXPECT_TRUE(GetData(Bench.FindCopy(Ann, sign)).LooksLike(GetData(sign)));
	EXPECT_TRUE(GetData(Bench.FindCopy(ben, sign)).LooksLike(GetData(sign)));
}

TEST_F(WrittenSigns, NearestSignsAreLoadedFirstInSmallGroups)
{
	constexpr int32 Count = 25;
	int32 questions = 0;
	Bench.CountCalls(Ann, TEXT("Server_RequestSignData"), questions);
	TArray<AQPBuildableWidgetSign*> signs;
	for (int32 index = 0; index < Count; ++index)
	{
		signs.Add(PlaceBoard(FVector(index * 200, 0, 0)));
		Write(signs.Last(), *FString::FromInt(index));
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return questions == 1; }));
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, signs[0], TEXT("0")); }));
	Bench.Step(2);
	for (int32 index = 0; index < Count; ++index)
	{
		EXPECT_EQ(Shows(Ann, signs[index], *FString::FromInt(index)), index < 10) << index;
		AQPBuildableWidgetSign* const copy = Bench.FindCopy(Ann, signs[index]);
		ASSERT_TRUE(copy);
		EXPECT_EQ(IQPUseableInterface::Execute_IsUseable(copy), index < 10)
			<< "a change would replace a text that Ann does not know";
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(Ann, signs.Last(), *FString::FromInt(Count - 1)); }));
	EXPECT_EQ(questions, 3);
}

TEST_F(WrittenSigns, LoadEquallyFastWithTimeDilation)
{
	constexpr int32 Count = 100;
	Bench.Network.SetConditions({});
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		world->GetWorldSettings()->SetTimeDilation(4);
	}
	AQPBuildableWidgetSign* sign = nullptr;
	for (int32 index = 0; index < Count; ++index)
	{
		sign = PlaceBoard(FVector(index * 200, 0, 0));
		Write(sign, TEXT("Here"));
	}
	IConsoleVariable* const numPerRequest = IConsoleManager::Get().FindConsoleVariable(TEXT("QP.Signs.MaxRequestNum"));
	const float usual = numPerRequest->GetFloat();
	numPerRequest->Set(4.f);
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(Ann, sign, TEXT("Here")); }, 15)) << "the farthest one";
	numPerRequest->Set(usual);
}

TEST_F(WrittenSigns, RejectInvalidEditsFromClients)
{
	AQPBuildableWidgetSign* const near = PlaceBoard();
	AQPBuildableWidgetSign* const far = PlaceBoard(FVector(3000, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, near, TEXT("Sign")) && Shows(Ann, far, TEXT("Sign")); }));
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(Bench.Server.GetWorld());
	const auto findIcon = [icons](const TCHAR* name)
	{
		return icons->GetIconIDForTexture(
			LoadObject<UObject>(nullptr, *FString::Printf(TEXT("/Game/%s.%s"), name, FCString::Strrchr(name, u'/') + 1)));
	};
	const int32 plate = findIcon(TEXT("Signs/Tex_IronPlate"));
	ASSERT_GT(plate, 0);
	const FPrefabSignData before = GetData(near);

	using FChange = void (*)(FPrefabSignData&, int32);
	const struct
	{
		const TCHAR* What;
		FChange Change;
		int32 Icon = 0;
	} cases[] = {
		{TEXT("a text that the sign does not have"),
			[](FPrefabSignData& data, int32) { data.TextElementData.Add(TEXT("Rude"), TEXT("?")); }},
		{TEXT("a text without end"), [](FPrefabSignData& data, int32)
			{ data.TextElementData.Add(TEXT("Title"), FString(std::u16string(5000, u'x').c_str())); }},
		{TEXT("an icon that nobody has"), [](FPrefabSignData& data, int32) { data.IconElementData.Add(TEXT("Icon"), 12345); }},
		{TEXT("a hidden icon"), [](FPrefabSignData& data, int32 icon) { data.IconElementData.Add(TEXT("Icon"), icon); },
			findIcon(TEXT("Meshes/Tex_Icon"))},
		{TEXT("a material for an icon"), [](FPrefabSignData& data, int32 icon) { data.IconElementData.Add(TEXT("Icon"), icon); },
			findIcon(TEXT("Signs/Mat_Stripes"))},
		{TEXT("an icon for a background"),
			[](FPrefabSignData& data, int32 icon) { data.IconElementData.Add(TEXT("{BG}Background"), icon); }, plate},
		{TEXT("a layout that is none"), [](FPrefabSignData& data, int32)
			{ data.PrefabLayout = FSoftObjectPath(TEXT("/Game/Interface/Window_Map.Window_Map_C")); }},
		{TEXT("a number that is none"),
			[](FPrefabSignData& data, int32) { data.Emissive = std::numeric_limits<float>::quiet_NaN(); }},
	};
	for (const auto& test : cases)
	{
		FClientSetSignData call;
		call.Sign = Bench.FindCopy(Ann, near);
		call.SignData = before;
		test.Change(call.SignData, test.Icon);
		Ann.Do([&] { UQPRemoteCallObject::FindLocal<UQPSignDataRemoteCallObject>(Ann)->Server_SetSignData(call); });
		Bench.Step(40);
		EXPECT_TRUE(GetData(near).LooksLike(before)) << testing::PrintToString(FString(test.What));
	}
	Ann.Do([&] { Write(Bench.FindCopy(Ann, far), TEXT("From afar")); });
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(Ann, far, TEXT("From afar")); })) << "at first she believes it herself";
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(Ann, far, TEXT("Sign")); }));
	EXPECT_EQ(GetData(far).TextElementData.FindRef(TEXT("Title")), TEXT("Sign"));

	// The other elements of the sign are kept, too.
	Ann.Do(
		[&]
		{
			FPrefabSignData data = GetData(Bench.FindCopy(Ann, near));
			data.IconElementData.Add(TEXT("Icon"), plate);
			Bench.FindCopy(Ann, near)->SetPrefabSignData(data);
		});
	EXPECT_TRUE(Bench.StepUntil([&] { return GetData(near).IconElementData.FindRef(TEXT("Icon")) == plate; }));
}

TEST_F(WrittenSigns, CopyOnlyElementsThatTheOtherSignSupports)
{
	AQPBuildableWidgetSign* const board = PlaceBoard();
	AQPBuildableWidgetSign* const label =
		PlaceSign<AQPBuildableWidgetSign>(TEXT("Build_Label"), GetBody(Ann)->GetActorLocation() + FVector(0, 150, 0));
	Write(board, TEXT("Copied"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, board, TEXT("Copied")) && Shows(Ann, label, TEXT("Label")); }));
	Ann.Do(
		[&]
		{
			GetState(Ann)->CopyFactoryClipboard(Bench.FindCopy(Ann, board));
			GetState(Ann)->PasteFactoryClipboard(Bench.FindCopy(Ann, label));
		});
	ASSERT_TRUE(Bench.StepUntil([&] { return GetData(label).TextElementData.FindRef(TEXT("Title")) == TEXT("Copied"); }));
	EXPECT_EQ(GetData(label).TextElementData.Num(), 1);
	EXPECT_TRUE(GetData(label).IconElementData.IsEmpty());
	EXPECT_TRUE(GetData(label).PrefabLayout.GetAssetName().StartsWith(TEXT("Layout_Lines")));
}

TEST_F(WrittenSigns, UseAGlowingMaterialWithoutText)
{
	AQPBuildableWidgetSign* const original = PlaceBoard();
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, original, TEXT("Sign")); }));
	AQPBuildableWidgetSign* const sign = Bench.FindCopy(Ann, original);
	const auto getMaterial = [sign] { return sign->GetProxyPlane()->GetMaterial(0); };
	const auto change = [&](auto&& set)
	{
		FPrefabSignData data = GetData(sign);
		set(data);
		Ann.Do([&] { sign->SetPrefabSignData(data); });
		Bench.Step(64);
	};
	const UMaterialInstanceDynamic* material = Cast<UMaterialInstanceDynamic>(getMaterial());
	ASSERT_TRUE(material);
	EXPECT_EQ(material->K2_GetScalarParameterValue(TEXT("UseBackgroundTexture")), 1.f);
	EXPECT_EQ(GetNameSafe(material->K2_GetTextureParameterValue(TEXT("BackgroundTexture"))), TEXT("Tex_Stripes"));
	EXPECT_TRUE(material->K2_GetTextureParameterValue(TEXT("Texture"))) << "the picture";

	change(
		[](FPrefabSignData& data)
		{
			data.PrefabLayout = LoadSample<UQPSignPrefabWidget>(TEXT("Signs/Layout_Lines"));
			data.TextElementData.Add(TEXT("Title"), TEXT("On"));
			data.Emissive = 2;
			data.Glossiness = 0.5f;
			data.BackgroundColor = FLinearColor::Blue;
		});
	UMaterialInterface* const written = getMaterial();
	material = Cast<UMaterialInstanceDynamic>(written);
	ASSERT_TRUE(material);
	EXPECT_EQ(material->K2_GetScalarParameterValue(TEXT("Glossiness")), 0.5f);
	FLinearColor background;
	EXPECT_TRUE(material->GetVectorParameterValue(FName(TEXT("Background")), background));
	EXPECT_EQ(background, FLinearColor::Blue);
	change([](FPrefabSignData& data) { data.TextElementData.Add(TEXT("Title"), TEXT("")); });
	EXPECT_EQ(GetNameSafe(getMaterial()), TEXT("Mat_GlowingSign"));
	EXPECT_EQ(sign->GetProxyPlane()->GetCustomPrimitiveData().Data[3], 5.f);
	change([](FPrefabSignData& data) { data.TextElementData.Add(TEXT("Title"), TEXT("On")); });
	EXPECT_EQ(getMaterial(), written);
}

TEST_F(WrittenSigns, PixelSignsKeepTheirPixelsWhenOthersAreRemoved)
{
	const FVector place = GetBody(Ann)->GetActorLocation();
	TArray<AQPBuildablePixelSign*> signs;
	const FLinearColor colors[] = {FLinearColor::Red, FLinearColor::Green, FLinearColor::Blue};
	for (int32 index = 0; index < 3; ++index)
	{
		signs.Add(PlaceSign<AQPBuildablePixelSign>(TEXT("Build_PixelSign"), place + FVector(200, index * 100, 0)));
		for (int32 pixel = index; pixel < signs[index]->GetLinearSize(); pixel += 2)
		{
			signs[index]->SetPixelColor(pixel, colors[index]);
		}
	}
	const auto showsAll = [&](int32 index)
	{
		AQPBuildablePixelSign* const sign = Bench.FindCopy(Ann, signs[index]);
		bool isSame = sign && sign->GetSignHandle().Instances.Num() == 12;
		for (int32 pixel = 0; isSame && pixel < 12; ++pixel)
		{
			const UHierarchicalInstancedStaticMeshComponent* const mesh = sign->GetPixelInstanceManager()->GetInstanceComponent();
			const int32 instance = sign->GetSignHandle().Instances[pixel];
			const float* const shown = &mesh->PerInstanceSMCustomData[instance * 3];
			const FLinearColor wanted = pixel >= index && (pixel - index) % 2 == 0 ? colors[index] : FLinearColor::Black;
			FTransform transform;
			mesh->GetInstanceTransform(instance, transform, true);
			isSame = FLinearColor(shown[0], shown[1], shown[2]) == wanted &&
					 transform.GetLocation().Equals(sign->GetPixelTransform(pixel).GetLocation(), 0.1);
		}
		return isSame;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return showsAll(0) && showsAll(1) && showsAll(2); }));
	signs[0]->Destroy();
	Bench.Step(60);
	EXPECT_TRUE(showsAll(1));
	EXPECT_TRUE(showsAll(2));

	// A change that was not sent to the server is undone on the client.
	AQPBuildablePixelSign* const copy = Bench.FindCopy(Ann, signs[1]);
	Ann.Do([&] { copy->SetPixelColor(0, FLinearColor::White); });
	EXPECT_EQ(copy->GetColorOfPixel(0), FLinearColor::White);
	EXPECT_TRUE(Bench.StepUntil([&] { return showsAll(1); }));
}

TEST_F(WrittenSigns, AppearEvenIfTheSignSubsystemArrivesLater)
{
	// A client that joins may receive signs before the sign subsystem.
	AQPGameState* const state = AQPGameState::Find(Ann.GetWorld());
	auto& signs = *FindFProperty<FProperty>(state->GetClass(), TEXT("mSignSubsystem"))
					   ->ContainerPtrToValuePtr<TObjectPtr<AQPSignSubsystem>>(state);
	const TObjectPtr<AQPSignSubsystem> late = Exchange(signs, nullptr);
	AQPBuildableWidgetSign* const board = PlaceBoard();
	auto* const pixels =
		PlaceSign<AQPBuildablePixelSign>(TEXT("Build_PixelSign"), GetBody(Ann)->GetActorLocation() + FVector(0, 300, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, board) && Bench.FindCopy(Ann, pixels); }));
	Bench.Step(4);
	signs = late;
	EXPECT_TRUE(Bench.StepUntil([&] { return Shows(Ann, board, TEXT("Sign")); }));
	EXPECT_TRUE(Bench.FindCopy(Ann, pixels)->GetPixelInstanceManager());
}

TEST_F(WrittenSigns, SurviveCorruptNetworkData)
{
	AQPBuildableWidgetSign* const sign = PlaceBoard();
	ASSERT_TRUE(Bench.StepUntil([&] { return Shows(Ann, sign, TEXT("Sign")); }));
	UPackageMap* const atServer = Bench.GetConnection(Ann)->PackageMap;
	UPackageMap* const atClient = GetController(Ann)->GetNetConnection()->PackageMap;
	const auto write = [](UPackageMap* map, auto& record)
	{
		FNetBitWriter writer(map);
		bool isWritten = false;
		record.NetSerialize(writer, map, isWritten);
		EXPECT_TRUE(isWritten);
		return *writer.GetBuffer();
	};
	const auto read = [](UPackageMap* map, const TArray<uint8>& bytes, auto& record)
	{
		FNetBitReader reader(map, bytes.GetData(), bytes.Num() * 8);
		bool isRead = false;
		record.NetSerialize(reader, map, isRead);
		return !reader.IsError();
	};

	FSignRPC_Data answer;
	answer.bIsResponse = true;
	answer.Signs = {sign};
	ReadMangled(write(atServer, answer),
		[&](const TArray<uint8>& bytes)
		{
			FSignRPC_Data data;
			if (read(atClient, bytes, data))
			{
				Ann.Do([&] { AQPSignSubsystem::Get(Ann)->OnClientDataReceived(data); });
			}
		});

	FClientSetSignData edit;
	edit.Sign = Bench.FindCopy(Ann, sign);
	edit.SignData = GetData(sign);
	ReadMangled(write(atClient, edit),
		[&](const TArray<uint8>& bytes)
		{
			FClientSetSignData data;
			if (read(atServer, bytes, data))
			{
				sign->AcceptPlayersData(data.SignData);
				sign->SetPrefabSignData(data.SignData);
				EXPECT_TRUE(GetData(sign).Emissive >= 0 && GetData(sign).Emissive <= 3);
				EXPECT_EQ(GetData(sign).TextElementData.Num(), 2);
			}
		});
}
