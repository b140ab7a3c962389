#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"

/** Description of a plugin from its file "Name.uplugin". */
struct FPluginDescriptor
{
	FString FriendlyName;
	FString Description;
	FString CreatedBy;
	FString VersionName;
	int32 Version = 0;
	bool EnabledByDefault = true;
};

/** Plugin: a folder with content that is added to the project. */
class ENGINE_API IPlugin
{
public:
	IPlugin(const FString& name, const FString& folder, const FPluginDescriptor& descriptor);

	const FString& GetName() const { return Name; }
	/** Returns the root path of the plugin's content: "/Name/". */
	FString GetMountedAssetPath() const;
	FString GetContentDir() const;
	const FPluginDescriptor& GetDescriptor() const { return Descriptor; }

private:
	FString Name;
	FString Folder;
	FPluginDescriptor Descriptor;
};

/** List of the plugins in the project's plugin folder. Game thread only. */
class ENGINE_API IPluginManager
{
public:
	static IPluginManager& Get();

	const TArray<TSharedRef<IPlugin>>& GetEnabledPlugins() const { return Plugins; }
	TSharedPtr<IPlugin> FindPlugin(const FString& name) const;
	/** Reads the plugin folder again. The constructor has already read it once. */
	void RefreshPluginsList();

private:
	IPluginManager() { RefreshPluginsList(); }

	TArray<TSharedRef<IPlugin>> Plugins;
};
