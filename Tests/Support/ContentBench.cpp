#include "ContentBench.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Content/ContentClassBuilder.h"
#include "Misc/FileHelper.h"
#include "Misc/PackageName.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Property.h"
#include "UObject/Script.h"

#include <string>

FContentFolder::FContentFolder(const TCHAR* root) : Root(root)
{
	FPackageName::RegisterMountPoint(Root, Folder.GetPath());
}

FContentFolder::~FContentFolder()
{
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByPath(FName(*Root.LeftChop(1)), assets);
	for (const FAssetData& asset : assets)
	{
		UnloadContent(*asset.PackageName.ToString());
	}
	FPackageName::UnRegisterMountPoint(Root, Folder.GetPath());
	IAssetRegistry::GetChecked().ReadFoldersAgain();
	CollectGarbage();
}

void FContentFolder::Write(const TCHAR* file, const char* json) const
{
	FFileHelper::SaveStringToFile(FString(json), *(Folder / file), FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM);
	IAssetRegistry::GetChecked().ReadFoldersAgain();
}

void FContentFolder::WriteGround(const char* boxes, const char* actors) const
{
	const std::string ground = std::string(R"({ "Ground": { "type": "Map", "actors": {
		"Land": { "class": "BlockingVolume", "location": [0, 0, -500],
			"components": { "BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [)") +
							   boxes + R"(] } } } } },
		"Start": { "class": "PlayerStart", "location": [0, 0, 100] })" +
							   (*actors ? "," : "") + actors + " } } }";
	Write(TEXT("Ground.json"), ground.c_str());
}

FScriptBody FCallRecorder::Record()
{
	return [this](UObject*, void* parameters)
	{
		const UFunction* const function = FFrame::GetCurrent()->Node;
		TArray<FString> texts;
		for (TFieldIterator<FProperty> property(function); property; ++property)
		{
			if (!property->HasAnyPropertyFlags(CPF_ReturnParm))
			{
				property->ExportTextItem(
					texts.AddDefaulted_GetRef(), property->ContainerPtrToValuePtr<void>(parameters), nullptr, nullptr, PPF_None);
			}
		}
		Calls.Add(function->GetName() + TEXT("(") + FString::Join(texts, TEXT(",")) + TEXT(")"));
	};
}
