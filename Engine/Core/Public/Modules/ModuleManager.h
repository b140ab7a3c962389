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
 * Loads modules by name: those registered inside the program first, then the dynamic library of that name beside it.
 *
 * Belongs to the game thread, but any thread may ask whether a module is loaded.
 */
class ENGINE_API FModuleManager
{
public:
	static FModuleManager& Get();

	/** Null when there is no such module or its library cannot be loaded. The log says why. */
	IModuleInterface* LoadModule(FName name);
	/** The same, but a missing module is fatal. */
	IModuleInterface& LoadModuleChecked(FName name);
	/** Shuts the module down and unloads its library. */
	bool UnloadModule(FName name, bool isShutdown = false);
	/** Shuts down all modules that support it, the last one loaded first. */
	void UnloadModulesAtShutdown();

	bool IsModuleLoaded(FName name) const;
	/** Null while the module is not loaded. */
	IModuleInterface* GetModule(FName name) const;

	template <typename T>
	static T& LoadModuleChecked(FName name)
	{
		return static_cast<T&>(Get().LoadModuleChecked(name));
	}
	template <typename T>
	static T* GetModulePtr(FName name)
	{
		return static_cast<T*>(Get().GetModule(name));
	}

	/** A module that is part of the program itself. */
	using FInitializer = IModuleInterface* (*)();
	void RegisterStaticallyLinkedModule(FName name, FInitializer initialize);

	TMulticastDelegate<void(FName name, EModuleChangeReason reason)>& OnModulesChanged();

private:
	FModuleManager();

	struct FState;
	FState* State;
};

/** Exports the function through which the module manager makes the module of a dynamic library. */
#define IMPLEMENT_MODULE(ModuleClass, ModuleName)                                                                                \
	extern "C" DLLEXPORT IModuleInterface* InitializeModule()                                                                    \
	{                                                                                                                            \
		return new ModuleClass();                                                                                                \
	}
#define IMPLEMENT_GAME_MODULE(ModuleClass, ModuleName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
#define IMPLEMENT_PRIMARY_GAME_MODULE(ModuleClass, ModuleName, GameName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
