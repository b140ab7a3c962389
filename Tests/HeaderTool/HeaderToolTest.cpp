#include "Library.h"
#include "Mangle.h"

#include <gtest/gtest.h>

using namespace HeaderTool;

namespace
{
	/** Runs the header tool on one header, "Test.h", which uses a library with an actor, a struct and an enum. */
	struct FRun
	{
		explicit FRun(const std::string& text, bool addInclude = true, const std::string& path = "Folder/Test.h")
		{
			Library below;
			below.Name = "Below";
			Header& base = below.Headers.emplace_back();
			base.Path = base.IncludePath = "Below.h";
			base.Text = R"cpp(
				#include "Below.generated.h"
				UCLASS() class AActor : public UObject
				{
					GENERATED_BODY()
					explicit AActor(const FObjectInitializer& initializer);
					UFUNCTION(BlueprintNativeEvent) void Hit();
				};
				USTRUCT() struct FVector { GENERATED_BODY() };
				UENUM() enum class EOre : uint8 { Iron };
				UCLASS(Abstract, Interface) class UInterface : public UObject { GENERATED_BODY() };
				UINTERFACE() class UUsable : public UInterface { GENERATED_BODY() };
				class IUsable { GENERATED_BODY() };)cpp";
			Problems none;
			const std::string index = Generate(below, none).at("Below.types");
			EXPECT_TRUE(none.empty()) << none[0].ToString();

			Library library;
			library.Name = "Test";
			library.Indexes.push_back(index);
			Header& header = library.Headers.emplace_back();
			header.Path = header.IncludePath = path;
			const std::string name = path.substr(path.rfind('/') + 1);
			header.Text = (addInclude ? "#include \"" + name.substr(0, name.size() - 2) + ".generated.h\"\n" : "") + text;
			Files = Generate(library, Found);
		}

		std::string GetProblems() const
		{
			std::string all;
			for (const Problem& problem : Found)
			{
				all += (all.empty() ? "" : "\n") + std::to_string(problem.Line) + ": " + problem.Text;
			}
			return all;
		}

		Problems Found;
		std::map<std::string, std::string> Files;
	};

	bool Has(const std::string& text, const std::string& part)
	{
		return text.find(part) != text.npos;
	}
}

TEST(HeaderTool, SuggestsCorrectionsForInvalidTypes)
{
	const struct
	{
		const char* Header;
		const char* Problems;
	} cases[] = {
		{"UCLASS() class UFoo : public UObject {};", "2: UFoo has no GENERATED_BODY(); write it as the first line of the body"},
		{"class UFoo : public UObject { GENERATED_BODY() };",
			"2: UFoo has a GENERATED_BODY() but no mark; write UCLASS() in front of it"},
		{"UCLASS() class UFoo : public AActr { GENERATED_BODY() };",
			"2: UFoo derives from AActr, which is no UCLASS, did you mean AActor?"},
		{"UCLASS() class UFoo : public FVector { GENERATED_BODY() };", "2: UFoo derives from FVector, which is no UCLASS"},
		{"USTRUCT() struct FFoo : public AActor { GENERATED_BODY() };",
			"2: FFoo derives from AActor, which is no struct; write UCLASS or drop the base"},
		{"UCLASS() class UFoo : public AActor { GENERATED_BODY() };", "2: the name of an actor class begins with A; write AFoo"},
		{"USTRUCT() struct Stack { GENERATED_BODY() };", "2: the name of a struct begins with F; write FStack"},
		{"UCLASS() class AActor : public UObject { GENERATED_BODY() };",
			"2: AActor is already declared in Below.h; choose another name"},
		{"USTRUCT() struct FFoo { GENERATED_BODY() };\nUCLASS() class UFoo : public UObject { GENERATED_BODY() };",
			"3: UFoo and FFoo are both called Foo at run time; rename one of them"},
		{"USTRUCT() struct FFoo { GENERATED_BODY() UPROPERTY() TArray<FFoo> Inner; };",
			"2: FFoo holds values of its own type; put them into objects"},
		{"UINTERFACE() class UFoo : public UInterface { GENERATED_BODY() };",
			"2: UFoo has no native half; write class IFoo with a GENERATED_BODY() below it"},
		{"UINTERFACE() class UFoo : public AActor { GENERATED_BODY() };\nclass IFoo { GENERATED_BODY() };",
			"2: UFoo derives from AActor, which is no UINTERFACE\n2: the name of an actor class begins with A; write AFoo"},
		{"UCLASS(Abstrct, Config) class UFoo : public UObject { GENERATED_BODY() };",
			"2: UCLASS has no specifier 'Abstrct', did you mean Abstract?\n2: 'Config' needs a value; write Config = ..."},
		{"#if WITH_TOYS\nUCLASS() class UFoo : public UObject { GENERATED_BODY() };\n#endif",
			"3: UCLASS stands inside an #if, which the header tool skips; move it out\n"
			"3: GENERATED_BODY stands inside an #if, which the header tool skips; move it out"},
		{"UCLASS() class UFoo : public UObject { GENERATED_BODY() virtual int32 Count(int32 a = 0) const = 0; };",
			"2: a reflected class cannot leave Count without body; write PURE_VIRTUAL(UFoo::Count, return ...;) for '= 0'"},
	};
	for (const auto& [header, problems] : cases)
	{
		EXPECT_EQ(FRun(header).GetProblems(), problems) << header;
	}

	const std::string foo = "USTRUCT() struct FFoo { GENERATED_BODY() };";
	EXPECT_EQ(FRun(foo, false).GetProblems(),
		"1: the header holds reflected types; write #include \"Test.generated.h\" as the last include");
	EXPECT_EQ(
		FRun("USTRUCT() struct FFoo { GENERATED_BODY() int32 A;").GetProblems(), "2: expected '}' before the end of the file");
	EXPECT_EQ(
		FRun(foo, true, "Folder/Below.h").GetProblems(), "1: a library below has Below.h; give this header another file name");
	EXPECT_EQ(FRun("#include \"Other.h\"\n" + foo).GetProblems(),
		"1: the generated header has to be the last include; move it below \"Other.h\"");
	EXPECT_EQ(FRun("#include \"Other.generated.h\"\n" + foo, false).GetProblems(),
		"1: that is the generated header of another file; write #include \"Test.generated.h\"");
}

TEST(HeaderTool, ReportsInvalidMembersAndFunctions)
{
	const struct
	{
		const char* Body;
		const char* Problems;
	} cases[] = {
		{"UPROPERTY() int Count;", "Count: 'int' is not reflected; write int32"},
		{"UPROPERTY() std::vector<int32> Counts;", "Counts: 'std::vector<int32>' is not reflected; write TArray"},
		{"UPROPERTY() FVektor Place;", "Place: 'FVektor' is not reflected, did you mean FVector?"},
		{"UPROPERTY() AActor Actor;", "Actor: objects are not held by value; write AActor*"},
		{"UPROPERTY() FVector* Place;", "Place: 'FVector' is no class, so nothing can refer to it; hold it by value"},
		{"UPROPERTY() IUsable* Usable;", "Usable: 'IUsable*' is not reflected; write TScriptInterface<IUsable>"},
		{"UPROPERTY() TArray<TArray<int32>> Rows;",
			"Rows: 'TArray<TArray<int32>>' holds containers; put the inner one into a struct of its own"},
		{"UPROPERTY() int32 A, B;", "one UPROPERTY holds for one member; declare the others of A's line apart"},
		{"UPROPERTY() static int32 A;", "static members are not reflected; drop UPROPERTY"},
		{"UPROPERTY() void Run();", "UPROPERTY is for members; write UFUNCTION for the function Run"},
		{"UPROPERTY(EditAnywere) int32 A;", "UPROPERTY has no specifier 'EditAnywere', did you mean EditAnywhere?"},
		{"UPROPERTY() const int32 A = 1; UPROPERTY() const AActor* B;",
			"defaults, saves and settings write into A; drop 'const'"},
		{"DECLARE_DYNAMIC_DELEGATE(FOnHit); UPROPERTY() FOnHit OnHit;",
			"FOnHit is declared inside UFoo; declare delegates in front of the class"},
		{"UPROPERTY() int32 A; UPROPERTY() int32 A;", "UFoo already has a member A; choose another name"},
		{"UPROPERTY(ReplicatedUsing = OnRep_A) int32 A;",
			"UFoo has no reflected function OnRep_A; write UFUNCTION() void OnRep_A();"},
		{"UPROPERTY(Replicated) TMap<int32, int32> A;", "maps and sets are not replicated; write a TArray for A"},
		{"UFUNCTION(Server, Reliable) int32 Ask();",
			"Ask runs on another machine and cannot return a value; make it void and answer with a call back"},
		{"UFUNCTION(BlueprintNativeEvent) const FString& Ask();",
			"Ask may be answered by content, which has nothing to refer to; return a value"},
		{"UFUNCTION(Server) void Ask();", "Ask has to be either Reliable or Unreliable"},
		{"UFUNCTION(Reliable) void Ask();", "Ask is no remote call; add Server, Client or NetMulticast"},
		{"UFUNCTION(BlueprintNativeEvent) void Ask() {}",
			"the body of Ask belongs into Ask_Implementation; end the declaration with ';'"},
		{"UFUNCTION(CustomThunk) void Ask();",
			"Ask brings its own entry; declare static void execAsk(UObject* object, void* parameters);"},
		{"UFUNCTION() void Ask(int32);", "each parameter of a reflected function needs a name; add one in Ask"},
		{"UFUNCTION() void Ask(); UFUNCTION() void Ask(int32 a);",
			"UFoo already has a reflected function Ask; choose another name"},
	};
	for (const auto& [body, problems] : cases)
	{
		const FRun run(std::string("UCLASS() class UFoo : public UObject { GENERATED_BODY()\n") + body + " };");
		EXPECT_EQ(run.GetProblems(), "3: " + std::string(problems)) << body;
	}
	EXPECT_EQ(FRun("UCLASS() class AFoo : public AActor { GENERATED_BODY() UFUNCTION(BlueprintNativeEvent) void Hit(); };")
				  .GetProblems(),
		"2: Hit is already declared by a parent; override Hit_Implementation without UFUNCTION");
}

TEST(HeaderTool, ReportsAMissingBaseClassOnlyOnce)
{
	const FRun run(R"cpp(
		UCLASS() class UFirst : public UMissing { GENERATED_BODY() };
		UCLASS() class USecond : public UMissing { GENERATED_BODY() UPROPERTY() UMissing* Other; };
		UCLASS() class AThird : public USecond { GENERATED_BODY() };)cpp");
	EXPECT_EQ(run.GetProblems(), "3: UFirst derives from UMissing, which is no UCLASS (2 other places too)");
}

TEST(HeaderTool, ParsesPropertiesAndFunctionsOfClasses)
{
	const FRun run(R"cpp(
		#define UNUSED(x) UPROPERTY() \
			int broken
		// UPROPERTY() FNothing Comment; "
		/* UCLASS() */
		template <typename T> struct TPlain { T Value[2] = {}; };
		enum class EForward : uint8;
		class FPlain final : public TPlain<TArray<int32>> { void Run() const { if (1 < 2) {} } int32 Count{3}; };
		DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnDone, int32, Count)
		UCLASS(Abstract, meta = (DisplayName = "A, (b)", Other))
		class TEST_API alignas(16) AFoo final : public AActor, public IUsable, private FPlain
		{
			GENERATED_BODY()
			DECLARE_EVENT(AFoo, FChanged)
		public:
			AFoo(const AFoo&) = delete;
			AFoo() : Number{1}, Name(TEXT("}")) { Number = 2; }
			~AFoo();
			UPROPERTY(Category = "x|y", meta = (ClampMin = "0"))
			TMap<FName, TSubclassOf<class AActor>> Kinds = TMap<FName, TSubclassOf<class AActor>>();
			UPROPERTY()
			FOnDone OnDone;
			UPROPERTY()
			TObjectPtr<AActor> Slots[int32(EOre::Iron) + 2];
#if !CPP
			UPROPERTY() uint8 bShown : 1;
#else
			void Unclosed() {
#error Don't
#endif
			UE_DEPRECATED(5.0, "use (other)") UFUNCTION(BlueprintCallable)
			virtual FORCEINLINE const TArray<FVector>& GetPoints(const FString& name = TEXT("a,b)"), TArray<AActor*>& out = Default<1, 2>()) const { return Points; }
			int32 Number; FString Name;
		};)cpp");
	ASSERT_EQ(run.GetProblems(), "");
	const std::string& code = run.Files.at("Test.1.gen.cpp");
	for (const char* part : {
			 "{\"Kinds\", CPF_None, EPropertyType::Map, offsetof(AFoo, Kinds), 1, &TContainerOps<TMap<FName, "
			 "TSubclassOf<AActor>>>::Ops}",
			 "{\"OnDone\", CPF_None, EPropertyType::MulticastDelegate",
			 "{\"Slots\", CPF_None, EPropertyType::Object, offsetof(AFoo, Slots), UE_ARRAY_COUNT(AFoo::Slots), "
			 "&Reflected_AActor}",
			 "{\"bShown\", CPF_None, EPropertyType::Bit, 0",
			 "{\"out\", CPF_Parm | CPF_OutParm, EPropertyType::Array",
			 "{\"name\", CPF_Parm | CPF_ConstParm, EPropertyType::Str",
			 "::new (initializer.GetObj()) AFoo();",
			 "{&Reflected_UUsable, ",
			 "/Script/Test\", \"Foo\", CLASS_Native | CLASS_Abstract",
		 })
	{
		EXPECT_TRUE(Has(code, part)) << part << "\n" << code;
	}
	EXPECT_FALSE(Has(run.Files.at("Test.generated.h"), "using Super::Super"));
}

TEST(HeaderTool, ForwardDeclaresTypesOfGeneratedFunctions)
{
	// GENERATED_BODY() repeats the declaration of Send before AActor is first mentioned.
	const FRun run("UCLASS() class UFoo : public UObject { GENERATED_BODY() bool Paste(class AActor* a);\n"
				   "UFUNCTION(Server, Reliable) void Send(AActor* a, const TArray<TSubclassOf<UFoo>>& b, const FVector& c); };");
	ASSERT_EQ(run.GetProblems(), "");
	EXPECT_TRUE(Has(run.Files.at("Test.generated.h"), "\nclass AActor;\nclass UFoo;\n"));
	EXPECT_FALSE(Has(run.Files.at("Test.generated.h"), "FVector;"));
}

TEST(HeaderTool, SurvivesInvalidCppCode)
{
	ReadMangled(TEXT("#if !CPP\nUCLASS(Config = Game) class A_API UFoo : public AActor, public IUsable { GENERATED_BODY() "
					 "public: UFoo(int32 a = 0); "
					 "UPROPERTY(meta = (A = \"(\")) TMap<FName, TArray<int32>> A[2] = {}; UFUNCTION(Server) void F(const "
					 "FVector& b = {1, 2}) const; };\n"
					 "#else\n/* c */ R\"x(y)x\" 'c' 1.5e+3\n#endif\nUENUM() namespace EBar { enum Type { X = 1 << 2, Y "
					 "UMETA(Hidden) }; }"),
		[](const FString& text)
		{
			std::string narrow;
			for (TCHAR c : text)
			{
				narrow += char(c);
			}
			FRun run(narrow);
		});
}

TEST(HeaderTool, MovesLittleGeneratedCodeWhenSourcesAreAdded)
{
	const auto spread = [](int sources)
	{
		Library library;
		library.Name = "Many";
		library.NumSources = sources;
		for (int number = 0; number < 200; ++number)
		{
			const std::string name = "Foo" + std::to_string(number);
			Header& header = library.Headers.emplace_back();
			header.Path = header.IncludePath = name + ".h";
			header.Text = "#include \"" + name + ".generated.h\"\nUSTRUCT() struct F" + name + " { GENERATED_BODY() };";
		}
		Problems problems;
		std::map<std::string, std::string> places;
		for (const auto& [file, text] : Generate(library, problems))
		{
			for (size_t at = text.find("constinit "); at != text.npos; at = text.find("constinit ", at + 1))
			{
				places[text.substr(at, text.find('{', at) - at)] = file;
			}
		}
		return places;
	};
	const auto before = spread(20), after = spread(21);
	ASSERT_EQ(before.size(), 200u);
	int moved = 0;
	std::map<std::string, int> sizes;
	for (const auto& [type, file] : after)
	{
		moved += before.at(type) != file;
		++sizes[file];
	}
	EXPECT_LT(moved, 25);
	for (const auto& [file, size] : sizes)
	{
		EXPECT_LT(size, 25) << file;
	}
}
