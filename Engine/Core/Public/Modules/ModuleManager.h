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
 * Loads modules by name: those that are part of the program, and the dynamic libraries beside it ("libName.so").
 *
 * Belongs to the game thread; any thread may ask whether a module is loaded.
 */
class ENGINE_API FModuleManager
{
public:
	static FModuleManager& Get();

	/** Loads and starts a module unless that has happened. Null when it cannot be done; the log says why. */
	IModuleInterface* LoadModule(FName name);
	/** The same for modules that must be there. */
	IModuleInterface& LoadModuleChecked(FName name);
	template <typename T>
	static T& LoadModuleChecked(FName name)
	{
		return static_cast<T&>(Get().LoadModuleChecked(name));
	}

	/** Shuts a module down and lets go of its library. False when it isn't loaded. */
	bool UnloadModule(FName name);
	/** For the end of the program: shuts down the modules that want it, the last one loaded first. Their code stays. */
	void ShutdownModules();

	bool IsModuleLoaded(FName name) const;
	/** Null while the module isn't loaded. */
	IModuleInterface* GetModule(FName name) const;

	/** Told after a module was started and after one was shut down. */
	TMulticastDelegate<void(FName name, EModuleChangeReason reason)>& OnModulesChanged();
	/** A dynamic library is there, its global objects are made, and no other code of it has run. */
	TMulticastDelegate<void()>& OnLibraryLoaded();

	using FInitializer = IModuleInterface* (*)();
	/** Makes a module known that is part of the program: see FStaticallyLinkedModuleRegistrant. */
	void RegisterStaticallyLinkedModule(FName name, FInitializer initializer);

private:
	struct FState;

	FModuleManager();

	FState& State;
};

/** A global object of this type makes a module of the program known under its name. */
template <typename ModuleClass>
struct FStaticallyLinkedModuleRegistrant
{
	explicit FStaticallyLinkedModuleRegistrant(FName name)
	{
		FModuleManager::Get().RegisterStaticallyLinkedModule(name, []() -> IModuleInterface* { return new ModuleClass; });
	}
};

/** Stands once in a dynamic library and exports the function that makes its module. */
#define IMPLEMENT_MODULE(ModuleClass, ModuleName)                                                                                \
	extern "C" DLLEXPORT IModuleInterface* InitializeModule()                                                                    \
	{                                                                                                                            \
		return new ModuleClass();                                                                                                \
	}
#define IMPLEMENT_GAME_MODULE(ModuleClass, ModuleName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
#define IMPLEMENT_PRIMARY_GAME_MODULE(ModuleClass, ModuleName, GameName) IMPLEMENT_MODULE(ModuleClass, ModuleName)
