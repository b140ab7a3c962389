#pragma once

#include "Delegates/Delegate.h"
#include "Modules/ModuleInterface.h"
#include "UObject/NameTypes.h"

enum class EModuleChangeReason
{
	ModuleLoaded,
	ModuleUnloaded,
};

/**
 * Loads modules by name. A module is either part of the program or a dynamic library in the program's folder ("libName.so").
 *
 * Only the game thread may use this class. Exception: any thread may call IsModuleLoaded.
 */
class ENGINE_API FModuleManager
{
public:
	static FModuleManager& Get();

	/** Loads and starts a module, or returns the loaded one. On failure, returns null and logs the reason. */
	IModuleInterface* LoadModule(FName name);
	/** Same as LoadModule, but fatal if it fails. */
	IModuleInterface& LoadModuleChecked(FName name);
	template <typename T>
	static T& LoadModuleChecked(FName name)
	{
		return static_cast<T&>(Get().LoadModuleChecked(name));
	}

	/** Shuts a module down and closes its library. Returns false if the module is not loaded. */
	bool UnloadModule(FName name);
	/** Shuts down all modules that support it, in reverse order of loading. Their libraries stay in memory. */
	void ShutdownModules();

	bool IsModuleLoaded(FName name) const;
	/** Returns null if the module is not loaded. */
	IModuleInterface* GetModule(FName name) const;

	/** Called after a module was started or shut down. */
	TMulticastDelegate<void(FName name, EModuleChangeReason reason)>& OnModulesChanged();
	/** Called after a dynamic library was loaded. Only its global objects were constructed; no other code has run. */
	TMulticastDelegate<void()>& OnLibraryLoaded();

	using FInitializer = IModuleInterface* (*)();
	/** Registers a module that is part of the program. Called by FStaticallyLinkedModuleRegistrant. */
	void RegisterStaticallyLinkedModule(FName name, FInitializer initializer);

private:
	struct FState;

	FModuleManager();

	FState& State;
};

/** Registers a module that is part of the program. Define one global object of this type for each module. */
template <typename ModuleClass>
struct FStaticallyLinkedModuleRegistrant
{
	explicit FStaticallyLinkedModuleRegistrant(FName name)
	{
		FModuleManager::Get().RegisterStaticallyLinkedModule(name, []() -> IModuleInterface* { return new ModuleClass; });
	}
};

/** Defines the exported function that creates the module of a dynamic library. Use it once in each library. */
#define IMPLEMENT_MODULE(ModuleClass, ModuleName)                                                                                \
	extern "C" DLLEXPORT IModuleInterface* InitializeModule()                                                                    \
	{                                                                                                                            \
		return new ModuleClass();                                                                                                \
	}
#define IMPLEMENT_GAME_MODULE(ModuleClass, ModuleName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
#define IMPLEMENT_PRIMARY_GAME_MODULE(ModuleClass, ModuleName, GameName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
