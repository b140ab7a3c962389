#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

// Declarations that a header contains after reflection macros such as UCLASS and UPROPERTY. All texts are views into the text of the
// header.

namespace HeaderTool
{
	/** `Replicated`, `Category = "Power"`, or an entry of `meta = (...)`. */
	struct Specifier
	{
		std::string_view Key;
		std::string_view Value;
		int Line = 0;
		bool IsMeta = false;
	};

	/** Not case-sensitive. Returns null if there is no such specifier. */
	const Specifier* Find(const std::vector<Specifier>& specifiers, std::string_view key);

	/** A type as it is written: `const TArray<TObjectPtr<AActor>>&`. */
	struct TypeName
	{
		std::string_view Name;
		std::vector<TypeName> Arguments;
		int Pointers = 0;
		bool IsConst = false;
		bool IsReference = false;

		std::string ToText() const;
		/** Returns the type without reference and const. */
		std::string ToValueText() const;
		bool IsVoid() const { return Name == "void" && !Pointers; }
	};

	enum class AccessLevel
	{
		Public,
		Protected,
		Private,
	};

	/** A member, or a parameter of a function. */
	struct Variable
	{
		int Line = 0;
		std::string_view Name;
		TypeName Type;
		/** Text in the brackets of `T m[N]`. */
		std::string_view ArraySize;
		bool IsBitField = false;
		AccessLevel Access = AccessLevel::Public;
		std::vector<Specifier> Specifiers;
	};

	struct Function
	{
		int Line = 0;
		std::string_view Name;
		TypeName Result;
		std::vector<Variable> Parameters;
		bool IsConst = false;
		bool IsStatic = false;
		bool IsVirtual = false;
		bool HasBody = false;
		AccessLevel Access = AccessLevel::Public;
		std::vector<Specifier> Specifiers;

		bool Has(std::string_view specifier) const { return Find(Specifiers, specifier) != nullptr; }
		bool IsRemote() const { return Has("Server") || Has("Client") || Has("NetMulticast"); }
		bool IsNativeEvent() const { return Has("BlueprintNativeEvent"); }
		bool IsContentEvent() const { return Has("BlueprintImplementableEvent"); }
		/** Returns true if the class reads the parameter block itself, in `static void execName(UObject* object, void* parameters)`. */
		bool HasOwnEntry() const { return Has("CustomThunk"); }
	};

	struct Enumerator
	{
		std::string_view Name;
		std::string_view DisplayName;
	};

	enum class TypeKind
	{
		Class,
		/** An interface. Stands for the class `UFoo`, and also contains the functions of the class `IFoo`. */
		Interface,
		Struct,
		Enum,
		Delegate,
		MulticastDelegate,
	};

	/** Constructors that a class declares itself. */
	enum class ConstructorKind
	{
		None,
		Plain,
		/** A constructor that takes the FObjectInitializer. There may be others as well. */
		WithInitializer,
	};

	struct Type
	{
		TypeKind Kind = TypeKind::Class;
		std::string_view Name;
		int Line = 0;
		/** Line of GENERATED_BODY() in the type. 0 if it is missing. */
		int BodyLine = 0;
		/** For an interface `UFoo`, the line of GENERATED_BODY() in the class `IFoo`. 0 if it is missing. */
		int InterfaceBodyLine = 0;
		std::string_view Base;
		std::vector<std::string_view> OtherBases;
		/** For an interface `UFoo`, the base classes of the class `IFoo`. */
		std::vector<std::string_view> NativeBases;
		std::vector<Specifier> Specifiers;
		std::vector<Variable> Members;
		std::vector<Function> Functions;
		/** All functions that the body declares, with or without UFUNCTION. */
		std::vector<std::string_view> DeclaredFunctions;
		std::vector<Enumerator> Enumerators;
		ConstructorKind Constructor = ConstructorKind::None;
		/** True for `enum class`, false for an unscoped enum. */
		bool IsScoped = false;
		/** True for a declaration under `#if !CPP`, which only this tool reads. The C++ compiler uses another declaration. */
		bool IsDescription = false;

		/** Returns the name that the type has at run time: without the prefix letter, except for enums and delegates. */
		std::string_view ObjectName() const;
		/** Returns "IFoo" for the interface UFoo. */
		std::string NativeHalf() const { return "I" + std::string(Name.substr(1)); }
		bool Declares(std::string_view function) const;
	};

	struct Header
	{
		std::string Path;
		/** Path for including the header, for example "GameFramework/Actor.h". */
		std::string IncludePath;
		std::string Text;
		std::vector<Type> Types;
		/** Names that the header declares without defining them. */
		std::vector<std::string_view> ForwardDeclarations;
		/** Names that were joined from two parts, such as "EOre::Type". Stored here, because type names are only views. */
		std::deque<std::string> JoinedNames;
	};
}
