#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"

class FOutputDevice;
class IConsoleCommand;
class IConsoleVariable;
class UWorld;

/** Flags of a console object in the lower bits, and the last setter of a variable in the top eight bits. */
enum EConsoleVariableFlags : uint32
{
	ECVF_Default = 0x0,
	/** Players may change the variable in the console only if cheats are allowed. */
	ECVF_Cheat = 0x1,
	/** The command receives arguments in double quotes with their quotes. Other commands receive only the text between them. */
	ECVF_KeepQuotes = 0x2,
	/** The variable cannot be changed in the console. */
	ECVF_ReadOnly = 0x4,
	ECVF_RenderThreadSafe = 0x20,
	ECVF_Scalability = 0x40,
	/** Changing the variable applies a preset to other variables. */
	ECVF_ScalabilityGroup = 0x80,

	/** Bits that store who set the variable last. The setters are listed from the lowest to the highest priority. */
	ECVF_SetByMask = 0xff000000,
	ECVF_SetByConstructor = 0x00000000,
	ECVF_SetByScalability = 0x01000000,
	ECVF_SetByGameSetting = 0x02000000,
	ECVF_SetByProjectSetting = 0x03000000,
	ECVF_SetBySystemSettingsIni = 0x04000000,
	ECVF_SetByDeviceProfile = 0x05000000,
	ECVF_SetByGameOverride = 0x06000000,
	ECVF_SetByConsoleVariablesIni = 0x07000000,
	ECVF_SetByCommandline = 0x08000000,
	ECVF_SetByCode = 0x09000000,
	ECVF_SetByConsole = 0x0a000000,
};

using FConsoleVariableDelegate = TDelegate<void(IConsoleVariable*)>;
using FConsoleVariableMulticastDelegate = TMulticastDelegate<void(IConsoleVariable*)>;
using FConsoleCommandDelegate = TDelegate<void()>;
using FConsoleCommandWithArgsDelegate = TDelegate<void(const TArray<FString>&)>;
/** The UWorld parameter is the world in which the command was entered. Null if there is no world yet. */
using FConsoleCommandWithWorldDelegate = TDelegate<void(UWorld*)>;
using FConsoleCommandWithWorldAndArgsDelegate = TDelegate<void(const TArray<FString>&, UWorld*)>;
using FConsoleCommandWithWorldArgsAndOutputDeviceDelegate = TDelegate<void(const TArray<FString>&, UWorld*, FOutputDevice&)>;

/** Variable or command of the console. These objects are valid until the process ends. */
class IConsoleObject
{
public:
	virtual const TCHAR* GetName() const = 0;
	virtual const TCHAR* GetHelp() const = 0;
	virtual EConsoleVariableFlags GetFlags() const = 0;
	bool TestFlags(EConsoleVariableFlags flags) const { return (GetFlags() & flags) != 0; }

	/** Returns null if this object is a command. */
	virtual IConsoleVariable* AsVariable() { return nullptr; }
	/** Returns null if this object is a variable. */
	virtual IConsoleCommand* AsCommand() { return nullptr; }

protected:
	virtual ~IConsoleObject() = default;
};

/** Value of a console variable. Any thread can read it without a lock. */
template <typename T>
class TConsoleVariableData
{
public:
	explicit TConsoleVariableData(T value) : Value(value) {}
	TConsoleVariableData(const TConsoleVariableData&) = delete;
	TConsoleVariableData& operator=(const TConsoleVariableData&) = delete;

	FORCEINLINE T GetValueOnAnyThread() const { return Value.Load(EMemoryOrder::Relaxed); }
	FORCEINLINE T GetValueOnGameThread() const { return GetValueOnAnyThread(); }
	void SetValue(T value) { Value.Store(value, EMemoryOrder::Relaxed); }

private:
	TAtomic<T> Value;
};

/** Value of a string variable. Any thread can read it. The string is copied under a lock. */
template <>
class ENGINE_API TConsoleVariableData<FString>
{
public:
	explicit TConsoleVariableData(const FString& value) : Value(value) {}
	TConsoleVariableData(const TConsoleVariableData&) = delete;
	TConsoleVariableData& operator=(const TConsoleVariableData&) = delete;

	FString GetValueOnAnyThread() const;
	FString GetValueOnGameThread() const { return GetValueOnAnyThread(); }
	void SetValue(const FString& value);

private:
	mutable FCriticalSection Section;
	FString Value;
};

/** A setting that can be changed by its name. Any thread may read it. Only the game thread may set it. */
class IConsoleVariable : public IConsoleObject
{
public:
	virtual bool IsVariableBool() const { return false; }
	virtual bool IsVariableInt() const { return false; }
	virtual bool IsVariableFloat() const { return false; }
	virtual bool IsVariableString() const { return false; }

	virtual bool GetBool() const = 0;
	virtual int32 GetInt() const = 0;
	virtual float GetFloat() const = 0;
	virtual FString GetString() const = 0;
	/** Returns the value passed at registration, as text. */
	virtual FString GetDefaultValue() const = 0;

	/**
	 * Return the object that stores the value, for fast reading. Null for other types and for variables from RegisterConsoleVariableRef.
	 */
	virtual TConsoleVariableData<bool>* AsVariableBool() { return nullptr; }
	virtual TConsoleVariableData<int32>* AsVariableInt() { return nullptr; }
	virtual TConsoleVariableData<float>* AsVariableFloat() { return nullptr; }
	virtual TConsoleVariableData<FString>* AsVariableString() { return nullptr; }
	/** Template version of the four functions above: returns the result of the function for type T. */
	template <typename T>
	TConsoleVariableData<T>* AsVariableOf()
	{
		if constexpr (std::is_same_v<T, bool>)
		{
			return AsVariableBool();
		}
		else if constexpr (std::is_same_v<T, int32>)
		{
			return AsVariableInt();
		}
		else if constexpr (std::is_same_v<T, float>)
		{
			return AsVariableFloat();
		}
		else
		{
			return AsVariableString();
		}
	}

	/**
	 * Sets the value, unless it was set with a higher priority. Listeners are called immediately, console variable sinks once per frame.
	 */
	virtual void Set(const TCHAR* value, EConsoleVariableFlags setBy = ECVF_SetByCode) = 0;
	void Set(bool value, EConsoleVariableFlags setBy = ECVF_SetByCode) { Set(value ? TEXT("1") : TEXT("0"), setBy); }
	ENGINE_API void Set(int32 value, EConsoleVariableFlags setBy = ECVF_SetByCode);
	ENGINE_API void Set(float value, EConsoleVariableFlags setBy = ECVF_SetByCode);

	/** Replaces the function that is called after a change. Only for the code that registered the variable. */
	virtual void SetOnChangedCallback(const FConsoleVariableDelegate& callback) = 0;
	/** Called after each change. For all code that did not register the variable itself. */
	virtual FConsoleVariableMulticastDelegate& OnChangedDelegate() = 0;

	IConsoleVariable* AsVariable() final { return this; }
};

class IConsoleCommand : public IConsoleObject
{
public:
	virtual void Execute(const TArray<FString>& arguments, UWorld* world, FOutputDevice& output) = 0;

	IConsoleCommand* AsCommand() final { return this; }
};

using FConsoleObjectVisitor = TDelegate<void(const TCHAR* name, IConsoleObject*)>;
using FConsoleVariableSinkHandle = FDelegateHandle;

/**
 * Registry of all console variables and commands. Names are not case-sensitive. Any thread may register and look up objects. Only the game
 * thread may set variables, run commands and use sinks.
 */
class IConsoleManager
{
public:
	/** Created on first use and never destroyed. */
	ENGINE_API static IConsoleManager& Get();

	/**
	 * Registers a variable whose value the manager stores. Returns the existing variable if the name is used. Fatal if it has another type.
	 */
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, bool defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, int32 defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, float defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, const FString& defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, const TCHAR* defaultValue, const TCHAR* help, uint32 flags = ECVF_Default)
	{
		return RegisterConsoleVariable(name, FString(defaultValue), help, flags);
	}

	/** Registers a variable stored in `value`, which must exist until the variable is unregistered. Fatal if the name is used. */
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, bool& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, int32& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, float& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, FString& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;

	virtual IConsoleCommand* RegisterConsoleCommand(const TCHAR* name, const TCHAR* help,
		const FConsoleCommandWithWorldArgsAndOutputDeviceDelegate& command, uint32 flags = ECVF_Default) = 0;
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandWithArgsDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandWithWorldDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(const TCHAR* name, const TCHAR* help,
		const FConsoleCommandWithWorldAndArgsDelegate& command, uint32 flags = ECVF_Default);

	/** Removes one registration. The name can be found until all registrations are removed. Pointers to the object stay valid. */
	virtual void UnregisterConsoleObject(IConsoleObject* object) = 0;

	/** Both functions return null if the name is not registered. Callers may keep the pointer until the process ends. */
	virtual IConsoleVariable* FindConsoleVariable(const TCHAR* name, bool trackFrequentCalls = true) const = 0;
	virtual IConsoleObject* FindConsoleObject(const TCHAR* name, bool trackFrequentCalls = true) const = 0;
	/** Visits all objects whose names begin with `prefix`, sorted by name. */
	virtual void ForEachConsoleObjectThatStartsWith(
		const FConsoleObjectVisitor& visitor, const TCHAR* prefix = TEXT("")) const = 0;

	/** Registers a callback that runs once in each frame in which variables were changed. Runs on the game thread, never inside Set. */
	virtual FConsoleVariableSinkHandle RegisterConsoleVariableSink_Handle(const FConsoleCommandDelegate& sink) = 0;
	virtual void UnregisterConsoleVariableSink_Handle(FConsoleVariableSinkHandle handle) = 0;
	/** Calls all sinks if any variable has changed since the last call. The engine calls this function once per frame. */
	virtual void CallAllConsoleVariableSinks() = 0;

	/** Runs a command, sets a variable ("name value") or prints it ("name"). Returns false if the name is unknown. */
	virtual bool ProcessUserConsoleInput(const TCHAR* input, FOutputDevice& output, UWorld* world) = 0;
	/** Sets whether console input may change variables marked as cheats. Allowed by default. */
	virtual void SetCheatsAllowed(bool allowed) = 0;

protected:
	virtual ~IConsoleManager() = default;
};

/** Global object that registers a console variable. Any thread may read its value. T is bool, int32, float or FString. */
template <typename T>
class TAutoConsoleVariable
{
public:
	TAutoConsoleVariable(const TCHAR* name, const T& defaultValue, const TCHAR* help, uint32 flags = ECVF_Default)
		: Variable(IConsoleManager::Get().RegisterConsoleVariable(name, defaultValue, help, flags))
		, Data(Variable->AsVariableOf<T>())
	{
	}
	~TAutoConsoleVariable() { IConsoleManager::Get().UnregisterConsoleObject(Variable); }
	TAutoConsoleVariable(const TAutoConsoleVariable&) = delete;
	TAutoConsoleVariable& operator=(const TAutoConsoleVariable&) = delete;

	FORCEINLINE T GetValueOnAnyThread() const { return Data->GetValueOnAnyThread(); }
	FORCEINLINE T GetValueOnGameThread() const { return Data->GetValueOnAnyThread(); }

	IConsoleVariable* AsVariable() const { return Variable; }
	IConsoleVariable* operator->() const { return Variable; }

private:
	IConsoleVariable* Variable;
	const TConsoleVariableData<T>* Data;
};

/** Registers a plain variable with the console. The code that owns the variable reads it directly. */
class FAutoConsoleVariableRef
{
public:
	template <typename T>
	FAutoConsoleVariableRef(const TCHAR* name, T& value, const TCHAR* help, uint32 flags = ECVF_Default)
		: Variable(IConsoleManager::Get().RegisterConsoleVariableRef(name, value, help, flags))
	{
	}
	template <typename T>
	FAutoConsoleVariableRef(
		const TCHAR* name, T& value, const TCHAR* help, const FConsoleVariableDelegate& onChanged, uint32 flags = ECVF_Default)
		: FAutoConsoleVariableRef(name, value, help, flags)
	{
		Variable->SetOnChangedCallback(onChanged);
	}
	~FAutoConsoleVariableRef() { IConsoleManager::Get().UnregisterConsoleObject(Variable); }
	FAutoConsoleVariableRef(const FAutoConsoleVariableRef&) = delete;
	FAutoConsoleVariableRef& operator=(const FAutoConsoleVariableRef&) = delete;

	IConsoleVariable* AsVariable() const { return Variable; }
	IConsoleVariable* operator->() const { return Variable; }

private:
	IConsoleVariable* Variable;
};

/** Registers a command while this object exists. The type of the delegate decides which arguments the command receives. */
class FAutoConsoleCommand
{
public:
	template <typename Delegate>
	FAutoConsoleCommand(const TCHAR* name, const TCHAR* help, const Delegate& command, uint32 flags = ECVF_Default)
		: Command(IConsoleManager::Get().RegisterConsoleCommand(name, help, command, flags))
	{
	}
	~FAutoConsoleCommand() { IConsoleManager::Get().UnregisterConsoleObject(Command); }
	FAutoConsoleCommand(const FAutoConsoleCommand&) = delete;
	FAutoConsoleCommand& operator=(const FAutoConsoleCommand&) = delete;

private:
	IConsoleCommand* Command;
};
using FAutoConsoleCommandWithWorld = FAutoConsoleCommand;
using FAutoConsoleCommandWithWorldArgsAndOutputDevice = FAutoConsoleCommand;

/** Registers a sink while this object exists. A sink is a function that runs after variables have changed. */
class FAutoConsoleVariableSink
{
public:
	explicit FAutoConsoleVariableSink(const FConsoleCommandDelegate& sink)
		: Handle(IConsoleManager::Get().RegisterConsoleVariableSink_Handle(sink))
	{
	}
	~FAutoConsoleVariableSink() { IConsoleManager::Get().UnregisterConsoleVariableSink_Handle(Handle); }
	FAutoConsoleVariableSink(const FAutoConsoleVariableSink&) = delete;
	FAutoConsoleVariableSink& operator=(const FAutoConsoleVariableSink&) = delete;

private:
	FConsoleVariableSinkHandle Handle;
};
