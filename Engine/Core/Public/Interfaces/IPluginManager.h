#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"

/** What a plugin says about itself in its file "Name.uplugin". */
struct FPluginDescriptor
{
	FString FriendlyName;
	FString Description;
	FString CreatedBy;
	FString VersionName;
	int32 Version = 0;
	bool EnabledByDefault = true;
};

/** A folder of content that was added to the project. */
class ENGINE_API IPlugin
{
public:
	IPlugin(const FString& name, const FString& folder, const FPluginDescriptor& descriptor);

	const FString& GetName() const { return Name; }
	/** Where its content stands among the root paths: "/Name/". */
	FString GetMountedAssetPath() const;
	FString GetContentDir() const;
	const FPluginDescriptor& GetDescriptor() const { return Descriptor; }

private:
	FString Name;
	FString Folder;
	FPluginDescriptor Descriptor;
};

/** Knows the plugins in the project's plugin folder. Belongs to the game thread. */
class ENGINE_API IPluginManager
{
public:
	static IPluginManager& Get();

	const TArray<TSharedRef<IPlugin>>& GetEnabledPlugins() const { return Plugins; }
	TSharedPtr<IPlugin> FindPlugin(const FString& name) const;
	/** Reads the folder again. That happens by itself when the manager is made. */
	void RefreshPluginsList();

private:
	IPluginManager() { RefreshPluginsList(); }

	TArray<TSharedRef<IPlugin>> Plugins;
};
