#include "Interfaces/IPluginManager.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "Logging/LogMacros.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/RapidJson.h"

DEFINE_LOG_CATEGORY_STATIC(LogPluginManager, Log, All);

namespace
{
	/** Returns null if the field does not exist. */
	const rapidjson::Value* FindField(const rapidjson::Document& json, const char* name)
	{
		const auto member = json.FindMember(name);
		return member != json.MemberEnd() ? &member->value : nullptr;
	}

	FString GetText(const rapidjson::Document& json, const char* name)
	{
		const rapidjson::Value* text = FindField(json, name);
		return text && text->IsString() ? UTF8_TO_TCHAR(text->GetString()) : TEXT("");
	}

	bool LoadDescriptor(const FString& path, FPluginDescriptor& out)
	{
		FString text;
		rapidjson::Document json;
		if (!FFileHelper::LoadFileToString(text, *path) ||
			json.Parse<rapidjson::kParseIterativeFlag>(TCHAR_TO_UTF8(*text)).HasParseError() || !json.IsObject())
		{
			return false;
		}
		out.FriendlyName = GetText(json, "FriendlyName");
		out.Description = GetText(json, "Description");
		out.CreatedBy = GetText(json, "CreatedBy");
		out.VersionName = GetText(json, "VersionName");
		const rapidjson::Value* version = FindField(json, "Version");
		out.Version = version && version->IsInt() ? version->GetInt() : 0;
		const rapidjson::Value* enabled = FindField(json, "EnabledByDefault");
		out.EnabledByDefault = !enabled || !enabled->IsBool() || enabled->GetBool();
		return true;
	}
}

IPlugin::IPlugin(const FString& name, const FString& folder, const FPluginDescriptor& descriptor)
	: Name(name), Folder(folder), Descriptor(descriptor)
{
}

FString IPlugin::GetMountedAssetPath() const
{
	return TEXT("/") + Name + TEXT("/");
}

FString IPlugin::GetContentDir() const
{
	return Folder / TEXT("Content");
}

IPluginManager& IPluginManager::Get()
{
	static IPluginManager manager;
	return manager;
}

TSharedPtr<IPlugin> IPluginManager::FindPlugin(const FString& name) const
{
	const TSharedRef<IPlugin>* plugin =
		Plugins.FindByPredicate([&name](const TSharedRef<IPlugin>& candidate) { return candidate->GetName() == name; });
	return plugin ? TSharedPtr<IPlugin>(*plugin) : nullptr;
}

void IPluginManager::RefreshPluginsList()
{
	Plugins.Empty();
	TArray<FString> files;
	IFileManager::Get().FindFilesRecursive(files, *FPaths::ProjectPluginsDir(), TEXT("*.uplugin"), true, false);
	files.Sort();
	for (const FString& file : files)
	{
		FPluginDescriptor descriptor;
		if (!LoadDescriptor(file, descriptor))
		{
			UE_LOG(LogPluginManager, Warning, TEXT("%s describes no plugin"), *file);
		}
		else if (descriptor.EnabledByDefault)
		{
			Plugins.Add(MakeShared<IPlugin>(FPaths::GetBaseFilename(file), FPaths::GetPath(file), descriptor));
		}
	}
}
