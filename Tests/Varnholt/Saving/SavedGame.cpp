#include "SavedGame.h"

#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "Containers/StringConv.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/GameStateBase.h"
#include "Misc/FileHelper.h"
#include "Railways/QPBuildableRailroadBridge.h"
#include "SampleContent.h"
#include "Saving/CompressedArchives64.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "Serialization/MemoryReader.h"
#include "Splines/QPSplineBuildableInterface.h"

#include <gtest/gtest.h>

/** Members that continue between two saves. */
static const TSet<FString> Clocks = {TEXT("mDaySeconds"), TEXT("mPlayDurationWhenLoaded"), TEXT("mLastSafeGroundPositions")};

FString GetSavePath(const FString& saveName)
{
	return UQPSaveSystem::GetSaveDirectoryPath() / TEXT("common") / saveName + TEXT(".sav");
}

void WriteSave(const FString& saveName, FSaveHeader header, const TArray64<uint8>& body)
{
	TArray64<uint8> file;
	FMemoryWriter64 writer(file);
	header.HasHash = false;
	UQPSaveSession::SerializeHeader(writer, header);
	TArray64<uint8> written = body;
	if (header.SaveVersion < FSaveHeader::FirstCompressedSave)
	{
		file.Append(written);
	}
	else
	{
		TArray64<uint8> compressed;
		FArchiveSaveCompressedProxy64 compressor(compressed);
		if (header.SaveVersion >= 41)
		{
			compressor << written;
		}
		else
		{
			TArray<uint8> smallBody(written);
			compressor << smallBody;
		}
		compressor.Flush();
		file.Append(compressed);
		// Older builds have written a copy of the header behind the body.
		writer.Seek(file.Num());
		UQPSaveSession::SerializeHeader(writer, header);
	}
	EXPECT_TRUE(FFileHelper::SaveArrayToFile(file, *GetSavePath(saveName)));
}

/** Splits the data of an object into its members. */
static void ReadMembers(const TArray<uint8>& data, FSavedGame::FObject& out_object)
{
	TMap<FString, TArray<uint8>>& members = out_object.Members;
	FMemoryReader reader(data);
	FString name;
	for (reader << name; name != TEXT("None") && !reader.IsError(); reader << name)
	{
		enum
		{
			HasArrayIndex = 1,
			HasDetail = 2
		};
		FString kind;
		FString detail;
		uint8 flags = 0;
		int32 element = 0;
		int32 size = 0;
		reader << kind << flags;
		if (flags & HasDetail)
		{
			reader << detail;
		}
		if (flags & HasArrayIndex)
		{
			reader << element;
		}
		reader << size;
		TArray<uint8> value;
		value.SetNumZeroed(size);
		reader.Serialize(value.GetData(), size);
		members.FindOrAdd(name).Append(value);
		if (kind == TEXT("ArrayProperty") && !detail.Contains(TEXT("StructProperty")))
		{
			out_object.Lists.Add(name);
		}
	}
	EXPECT_FALSE(reader.IsError());
	members.Add(FString(), TArray<uint8>(data.GetData() + reader.Tell(), data.Num() - int32(reader.Tell())));
}

static FString Show(const TArray<uint8>& bytes)
{
	FString text;
	for (const uint8 byte : bytes)
	{
		text += byte >= ' ' && byte < 127 ? FString::Chr(byte) : FString::Printf(TEXT("<%d>"), byte);
	}
	return text.Left(300);
}

FSavedGame::FSavedGame(const TCHAR* saveName)
{
	TArray64<uint8> file;
	const FString path = GetSavePath(saveName);
	EXPECT_TRUE(FFileHelper::LoadFileToArray(file, *path)) << path;
	FQPMemoryReader64 reader(file);
	EXPECT_TRUE(UQPSaveSession::SerializeHeader(reader, Header));

	const TArray64<uint8> body(file.GetData() + reader.Tell(), file.Num() - reader.Tell());
	FArchiveLoadCompressedProxy64 decompressor(body);
	decompressor << Bytes;
	FQPMemoryReader64 world(Bytes);
	int32 numGrids = 0;
	world << numGrids;
	EXPECT_EQ(numGrids, 0);
	world << World;
	EXPECT_FALSE(decompressor.IsError() || world.IsError());
	EXPECT_TRUE(world.AtEnd());

	const auto read = [this](const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob)
	{
		FQPMemoryReader64 toc(tocBlob);
		FQPMemoryReader64 data(dataBlob);
		FUnpackedSaveData unpacked;
		EXPECT_TRUE(unpacked.ReadObjects(toc, data));
		for (FUnpackedSaveData::FObject& object : unpacked.Objects)
		{
			const FObjectBaseSaveHeader& header =
				Visit([](auto& any) -> const FObjectBaseSaveHeader& { return any; }, object.Header);
			const FString path = header.Reference.ToString();
			EXPECT_FALSE(Objects.Contains(path)) << path << " is there twice";
			FObject& added = Objects.Add(path, {header.ClassName});
			ReadMembers(object.Data.Bytes, added);
		}
	};
	read(World.PersistentAndRuntimeData.TOCBlob64, World.PersistentAndRuntimeData.DataBlob64);
	for (const auto& [key, record] : World.PerLevelDataMap)
	{
		read(record->TOCBlob64, record->DataBlob64);
	}
}

TArray<FString> FSavedGame::FindDifferences(const FSavedGame& other) const
{
	TArray<FString> differences;
	for (const auto& [path, object] : Objects)
	{
		const FObject* const there = other.Objects.Find(path);
		if (!there || there->Class != object.Class)
		{
			differences.Add(path + TEXT(" is gone"));
			continue;
		}
		for (const auto& [name, value] : object.Members)
		{
			const TArray<uint8> otherValue = there->Members.FindRef(name);
			if (otherValue != value && !Clocks.Contains(name))
			{
				differences.Add(FString::Printf(TEXT("%s, %s:\n  %s\n  %s"), *path, *name, *Show(value), *Show(otherValue)));
			}
		}
	}
	for (const auto& [path, object] : other.Objects)
	{
		if (!Objects.Contains(path))
		{
			differences.Add(path + TEXT(" is new"));
		}
	}
	return differences;
}

/** Returns the bytes around the first difference as text. */
static FString ShowDifference(const TArray<uint8>& older, const TArray<uint8>& newer)
{
	constexpr int32 numBefore = 40;
	int32 begin = 0;
	while (begin < older.Num() && begin < newer.Num() && older[begin] == newer[begin])
	{
		++begin;
	}
	begin = FMath::Max(0, begin - numBefore);
	const auto show = [begin](const TArray<uint8>& bytes)
	{ return Show(TArray<uint8>(bytes.GetData() + begin, FMath::Min(bytes.Num() - begin, 3 * numBefore))); };
	return TEXT("\n  before: ") + show(older) + TEXT("\n  after:  ") + show(newer);
}

TArray<FString> FSavedGame::FindLostMembers(const FSavedGame& newer) const
{
	struct FLoss
	{
		FString Example;
		int32 NumObjects = 0;
	};
	TMap<FString, FLoss> losses;
	for (const auto& [path, object] : Objects)
	{
		FString type;
		object.Class.Split(TEXT("."), nullptr, &type, ESearchCase::CaseSensitive, ESearchDir::FromEnd);
		const auto add = [&losses, &type, &object = path](const FString& what, const FString& example)
		{
			FLoss& loss = losses.FindOrAdd(type + what);
			loss.Example = loss.NumObjects++ ? loss.Example : object + example;
		};
		const FObject* const there = newer.Objects.Find(path);
		if (!there)
		{
			add(TEXT(" is gone"), FString());
			continue;
		}
		for (const auto& [name, value] : object.Members)
		{
			const TArray<uint8>* const now = there->Members.Find(name);
			const FString member = name.IsEmpty() ? FString(TEXT("'s own data")) : TEXT(".") + name;
			if (!now)
			{
				add(member + TEXT(" is not saved any more"), FString());
			}
			else if (*now != value && !Clocks.Contains(name) && !(object.Lists.Contains(name) && now->Num() > value.Num()))
			{
				add(member + TEXT(" has changed"), ShowDifference(value, *now));
			}
		}
	}
	TArray<FString> lines;
	for (const auto& [what, loss] : losses)
	{
		lines.Add(FString::Printf(TEXT("%s (%d objects), for example in %s"), *what, loss.NumObjects, *loss.Example));
	}
	return lines;
}

FSavedWorld::FSavedWorld(const TCHAR* map, const FString& options)
	: FTestWorld({.Map = map,
		  .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		  .Options = options,
		  .GameInstance = UQPGameInstance::StaticClass()})
{
}

UQPSaveSession& FSavedWorld::GetSession() const
{
	return *(*this)->GetAuthGameMode<AQPGameMode>()->GetSaveSession();
}

void FSavedWorld::Save(const TCHAR* saveName)
{
	// These actors are created for each world, and would get other names in each.
	(*this)->GetAuthGameMode()->Rename(TEXT("Mode"));
	(*this)->GetGameState()->Rename(TEXT("State"));
	GetSession().SaveWorldImplementation(saveName);
	WaitForBackgroundTasks();
}

TArray<UObject*> FindObjects(UWorld* world, const TCHAR* className)
{
	TArray<UObject*> found;
	ForEachObjectWithOuter(world,
		[&](UObject* object)
		{
			const UClass* type = object->GetClass();
			while (type && type->GetName() != className)
			{
				type = type->GetSuperClass();
			}
			if (type)
			{
				found.Add(object);
			}
		});
	EXPECT_FALSE(found.IsEmpty()) << FString(className);
	return found;
}

AActor* SpawnApart(UWorld* world, UClass* type, int32 index, const FVector& first)
{
	constexpr int32 inARow = 15;
	constexpr double gap = 6000;
	const FTransform place(first + FVector(index % inARow * gap, index / inARow * gap, 0));
	AActor* const actor = world->SpawnActorDeferred<AActor>(type, place);
	const FVector way(1500, 0, 0);
	const TArray<FSplinePointData> points = {{FVector::ZeroVector, way, way}, {way, way, way}};
	if (IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(actor))
	{
		*line->GetMutableSplinePointData() = points;
	}
	if (AQPBuildableRailroadBridge* const bridge = Cast<AQPBuildableRailroadBridge>(actor))
	{
		bridge->SetSplineData(points);
	}
	actor->FinishSpawning(place);
	return actor;
}

std::string DescribeLooks(UWorld* world)
{
	TArray<FString> lines;
	for (const AQPBuildable* const building : TActorRange<AQPBuildable>(world))
	{
		if (building->GetIsDismantled())
		{
			continue;
		}
		building->ForEachComponent<USceneComponent>(false,
			[&](const USceneComponent* component)
			{
				lines.Add(FString::Printf(TEXT("%s.%s %s %s%s"), *building->GetName(), *component->GetClass()->GetName(),
					*component->GetComponentLocation().ToCompactString(), *component->Bounds.BoxExtent.ToCompactString(),
					component->IsVisible() ? TEXT("") : TEXT(", hidden")));
			});
	}
	lines.Sort();
	return TCHAR_TO_UTF8(*FString::Join(lines, TEXT("\n")));
}
