#include "Modules/ModuleManager.h"

#include "Containers/Map.h"
#include "Containers/StringConv.h"
#include "HAL/PlatformProcess.h"
#include "Logging/LogMacros.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Paths.h"
#include "Misc/ScopeRWLock.h"
#include "Templates/UniquePtr.h"

#include <dlfcn.h>

DEFINE_LOG_CATEGORY_STATIC(LogModuleManager, Log, All);

IModuleInterface::~IModuleInterface() = default;

struct FModuleManager::FState
{
	struct FModule
	{
		FName Name;
		TUniquePtr<IModuleInterface> Interface;
		/** Handle of the module's shared library. Null if the module is part of the program. */
		void* Library;
	};

	/** Protects the lists below. Only the game thread changes them, but other threads read them. */
	FRWLock Lock;
	TArray<FModule> Modules;
	TMap<FName, FInitializer> StaticModules;
	/** Names of modules that were unloaded. PostLoadCallback is called only when such a module is loaded again. */
	TSet<FName> Unloaded;
	TMulticastDelegate<void(FName, EModuleChangeReason)> OnModulesChanged;
	TMulticastDelegate<void()> OnLibraryLoaded;

	int32 Find(FName name) const
	{
		return Modules.IndexOfByPredicate([name](const FModule& module) { return module.Name == name; });
	}

	/** Loads a dynamic library and creates its module. Closes the library if it has no module. */
	FModule LoadLibrary(FName name)
	{
		// Loads libraries only from the program's own folder, because module names may come from configuration files.
		const FString file = FPaths::GetPath(FPlatformProcess::ExecutablePath()) /
							 FString::Printf(TEXT("lib%s.so"), *FPaths::GetCleanFilename(name.ToString()));
		void* library = dlopen(TCHAR_TO_UTF8(*file), RTLD_NOW | RTLD_LOCAL);
		if (!library)
		{
			UE_LOG(LogModuleManager, Warning, TEXT("Module %s was not loaded: %hs"), *name.ToString(), dlerror());
			return {name};
		}
		OnLibraryLoaded.Broadcast();
		const FInitializer initialize = reinterpret_cast<FInitializer>(dlsym(library, "InitializeModule"));
		TUniquePtr<IModuleInterface> module(initialize ? initialize() : nullptr);
		if (!module)
		{
			UE_LOG(LogModuleManager, Warning, TEXT("%s holds no module"), *file);
			dlclose(library);
			return {name};
		}
		return {name, MoveTemp(module), library};
	}
};

FModuleManager::FModuleManager() : State(*new FState)
{
	// The game initializes the user settings only if these upscaler modules exist. So empty modules replace them.
	for (const TCHAR* name : {TEXT("DLSS"), TEXT("XeSSPlugin"), TEXT("XeSSBlueprint")})
	{
		RegisterStaticallyLinkedModule(name, []() -> IModuleInterface* { return new FDefaultModuleImpl; });
		LoadModule(name);
	}
}

FModuleManager& FModuleManager::Get()
{
	// Never destroyed, because static objects in the libraries of the modules are destroyed later, and may still use the module manager.
	static FModuleManager& manager = *new FModuleManager;
	return manager;
}

IModuleInterface* FModuleManager::LoadModule(FName name)
{
	if (IModuleInterface* loaded = GetModule(name))
	{
		return loaded;
	}
	const FInitializer* initialize = State.StaticModules.Find(name);
	FState::FModule module =
		initialize ? FState::FModule{name, TUniquePtr<IModuleInterface>((*initialize)()), nullptr} : State.LoadLibrary(name);
	IModuleInterface* interface = module.Interface.Get();
	if (!interface)
	{
		return nullptr;
	}
	{
		FWriteScopeLock lock(State.Lock);
		State.Modules.Add(MoveTemp(module));
	}
	interface->StartupModule();
	if (State.Unloaded.Remove(name) > 0)
	{
		interface->PostLoadCallback();
	}
	State.OnModulesChanged.Broadcast(name, EModuleChangeReason::ModuleLoaded);
	return interface;
}

IModuleInterface& FModuleManager::LoadModuleChecked(FName name)
{
	IModuleInterface* module = LoadModule(name);
	checkf(module, TEXT("Module %s is missing"), *name.ToString());
	return *module;
}

bool FModuleManager::UnloadModule(FName name)
{
	const int32 index = State.Find(name);
	if (index == INDEX_NONE)
	{
		return false;
	}
	IModuleInterface* interface = State.Modules[index].Interface.Get();
	interface->PreUnloadCallback();
	interface->ShutdownModule();
	FState::FModule module;
	{
		FWriteScopeLock lock(State.Lock);
		module = MoveTemp(State.Modules[index]);
		State.Modules.RemoveAt(index);
	}
	State.Unloaded.Add(name);
	State.OnModulesChanged.Broadcast(name, EModuleChangeReason::ModuleUnloaded);

	module.Interface.Reset();
	if (module.Library)
	{
		dlclose(module.Library);
	}
	return true;
}

void FModuleManager::ShutdownModules()
{
	for (int32 index = State.Modules.Num() - 1; index >= 0; --index)
	{
		IModuleInterface& module = *State.Modules[index].Interface;
		if (module.SupportsAutomaticShutdown())
		{
			module.ShutdownModule();
		}
	}
}

bool FModuleManager::IsModuleLoaded(FName name) const
{
	return GetModule(name) != nullptr;
}

IModuleInterface* FModuleManager::GetModule(FName name) const
{
	FReadScopeLock lock(State.Lock);
	const int32 index = State.Find(name);
	return index == INDEX_NONE ? nullptr : State.Modules[index].Interface.Get();
}

TMulticastDelegate<void(FName, EModuleChangeReason)>& FModuleManager::OnModulesChanged()
{
	return State.OnModulesChanged;
}

void FModuleManager::RegisterStaticallyLinkedModule(FName name, FInitializer initializer)
{
	State.StaticModules.Add(name, initializer);
}

TMulticastDelegate<void()>& FModuleManager::OnLibraryLoaded()
{
	return State.OnLibraryLoaded;
}
