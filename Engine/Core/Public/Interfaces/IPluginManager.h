#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/SharedPointer.h"

enum class EPluginLoadedFrom
{
	Engine,
	Project,
};

/** What a plugin says about itself. */
struct FPluginDescriptor
{
	FString FriendlyName;
	FString Description;
	FString CreatedBy;
	FString VersionName;
	int32 Version = 0;
};

class IPlugin
{
public:
	virtual ~IPlugin() = default;

	virtual const FString& GetName() const = 0;
	/** Where its content stands among the root paths: "/Name/". */
	virtual FString GetMountedAssetPath() const = 0;
	virtual FString GetBaseDir() const = 0;
	virtual FString GetContentDir() const = 0;
	virtual EPluginLoadedFrom GetLoadedFrom() const = 0;
	virtual const FPluginDescriptor& GetDescriptor() const = 0;
};

/** The plugins found beside the project when the program started. Belongs to the game thread. */
class IPluginManager
{
public:
	ENGINE_API static IPluginManager& Get();

	virtual TArray<TSharedRef<IPlugin>> GetEnabledPlugins() = 0;
	virtual TSharedPtr<IPlugin> FindPlugin(const FString& name) = 0;

protected:
	virtual ~IPluginManager() = default;
};
