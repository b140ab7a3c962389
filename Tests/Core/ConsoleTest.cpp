#include "HAL/IConsoleManager.h"

#include "Core/TestHooks.h"
#include "FatalError.h"
#include "Misc/CoreDelegates.h"

#include <thread>

namespace
{
	TAutoConsoleVariable<int32> Amount(TEXT("test.Amount"), 3, TEXT("How much.\n0: nothing"), ECVF_Scalability);
	TAutoConsoleVariable<FString> Title(TEXT("test.Title"), TEXT("none"), TEXT("What it says"));
	TAutoConsoleVariable<bool> Cheating(TEXT("test.Cheating"), false, TEXT("For cheats"), ECVF_Cheat);
	float Factor = 0.5f;
	FAutoConsoleVariableRef FactorVariable(TEXT("test.Factor"), Factor, TEXT("Read directly"));

	/** Stores the output of a console command. */
	class FAnswer final : public FOutputDevice
	{
	public:
		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName&) override { Text += text; }
		FString Text;
	};

	class FConsole : public testing::Test
	{
	protected:
		~FConsole() override { TestHooks::ResetAll(); }

		FString Enter(const TCHAR* line, UWorld* world = nullptr)
		{
			FAnswer answer;
			return Console.ProcessUserConsoleInput(line, answer, world) ? answer.Text : TEXT("(unknown)");
		}

		IConsoleManager& Console = IConsoleManager::Get();
	};
}

TEST_F(FConsole, VariablesIgnoreLowerPrioritySetters)
{
	IConsoleVariable* variable = Console.FindConsoleVariable(TEXT("TEST.amount"));
	ASSERT_EQ(variable, Amount.AsVariable());
	const struct
	{
		int32 Value;
		uint32 SetBy;
		int32 Expected;
	} steps[] = {
		{10, ECVF_SetByScalability, 10},
		{11, ECVF_SetByCode, 11},
		{12, ECVF_SetByScalability, 11},
		{13, ECVF_SetByCode, 13},
		// The game's options pass ECVF_SetByMask as the priority. The console must still be able to change the variable afterwards.
		{14, ECVF_SetByMask, 14},
		{15, ECVF_SetByConsole, 15},
		{16, ECVF_SetByMask, 16},
		{17, ECVF_SetByCode, 16},
		{18, ECVF_SetByConsole, 18},
	};
	for (const auto& [value, setBy, expected] : steps)
	{
		variable->Set(value, EConsoleVariableFlags(setBy));
		EXPECT_EQ(Amount.GetValueOnAnyThread(), expected) << "after setting " << value;
		EXPECT_TRUE(variable->TestFlags(ECVF_Scalability));
	}
	EXPECT_EQ(variable->GetFlags() & ECVF_SetByMask, ECVF_SetByConsole);
}

TEST_F(FConsole, ReadsAndWritesVariablesAsText)
{
	const struct
	{
		const TCHAR* Line;
		const TCHAR* Answer;
	} cases[] = {
		{TEXT("test.Amount"), TEXT("test.Amount = \"3\"")},
		{TEXT("  TEST.AMOUNT   -12 "), TEXT("test.Amount = \"-12\"")},
		{TEXT("test.Amount On"), TEXT("test.Amount = \"1\"")},
		{TEXT("test.Factor 0.1"), TEXT("test.Factor = \"0.1\"")},
		{TEXT("test.Title two words"), TEXT("test.Title = \"two words\"")},
		{TEXT("test.Title \"\""), TEXT("test.Title = \"\"")},
		{TEXT("test.Cheating yes"), TEXT("test.Cheating = \"1\"")},
		{TEXT("test.Unknown 1"), TEXT("(unknown)")},
		{TEXT(""), TEXT("(unknown)")},
	};
	for (const auto& [line, answer] : cases)
	{
		EXPECT_EQ(Enter(line), answer);
	}
	EXPECT_EQ(Factor, 0.1f);
	EXPECT_TRUE(Cheating.GetValueOnGameThread());

	Console.SetCheatsAllowed(false);
	EXPECT_TRUE(Enter(TEXT("test.Cheating 0")).Contains(TEXT("not allowed")));
	EXPECT_TRUE(Cheating.GetValueOnGameThread());

	TestHooks::ResetConsole();
	EXPECT_EQ(Factor, 0.5f);
	EXPECT_EQ(Title.GetValueOnAnyThread(), TEXT("none"));
}

TEST_F(FConsole, RunsSinksOnceAfterChanges)
{
	Console.CallAllConsoleVariableSinks();
	int32 numCalls = 0;
	int32 seen = 0;
	FAutoConsoleVariableSink sink(FConsoleCommandDelegate::CreateLambda(
		[&]
		{
			++numCalls;
			seen = Amount.GetValueOnGameThread();
			// Changes the variable again, so the callback is called once more.
			Amount->Set(seen > 100 ? 100 : seen);
		}));
	Amount->Set(7);
	Amount->Set(200);
	EXPECT_EQ(numCalls, 0);
	for (const int32 expected : {200, 100, 100, 100})
	{
		Console.CallAllConsoleVariableSinks();
		EXPECT_EQ(seen, expected);
	}
	EXPECT_EQ(numCalls, 2);
}

TEST_F(FConsole, VariablesRegisteredTwiceMustHaveSameType)
{
	FLogCapture capture;
	IConsoleVariable* variable;
	{
		TAutoConsoleVariable<int32> again(TEXT("test.amount"), 50, TEXT("Described elsewhere"));
		EXPECT_TRUE(capture.Contains(TEXT("test.amount is registered more than once")));
		EXPECT_EQ(again.GetValueOnAnyThread(), 3);
		EXPECT_FATAL(Console.RegisterConsoleVariable(TEXT("test.Amount"), 1.0f, TEXT("")), "Target");
		EXPECT_FATAL(Console.RegisterConsoleVariableRef(TEXT("test.Amount"), Factor, TEXT("")), "Target");

		TAutoConsoleVariable<float> passing(TEXT("test.Passing"), 1.5f, TEXT(""));
		variable = passing.AsVariable();
	}
	EXPECT_EQ(Console.FindConsoleVariable(TEXT("test.Amount")), Amount.AsVariable());
	// The variable is no longer found by name, but pointers to it stay valid.
	EXPECT_EQ(Console.FindConsoleVariable(TEXT("test.Passing")), nullptr);
	EXPECT_EQ(variable->GetFloat(), 1.5f);
}

TEST_F(FConsole, TellsCommandsTheirWorldAndArguments)
{
	UWorld* const world = reinterpret_cast<UWorld*>(0x1000);
	TArray<FString> heard;
	UWorld* heardWorld = nullptr;
	FAutoConsoleCommandWithWorldArgsAndOutputDevice command(TEXT("test.Tell"), TEXT(""),
		FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
			[&](const TArray<FString>& arguments, UWorld* from, FOutputDevice& output)
			{
				heard = arguments;
				heardWorld = from;
				output.Log(TEXT("done"));
			}));
	EXPECT_EQ(Enter(TEXT("test.tell 50 -csv \"two words\""), world), TEXT("done"));
	EXPECT_EQ(heard, (TArray<FString>{TEXT("50"), TEXT("-csv"), TEXT("two words")}));
	EXPECT_EQ(heardWorld, world);
}

TEST_F(FConsole, IsReadByWorkersWhileTheGameThreadSets)
{
	std::atomic<bool> isDone = false;
	std::thread reader(
		[&]
		{
			while (!isDone)
			{
				EXPECT_GE(Amount.GetValueOnAnyThread(), 3);
				EXPECT_GE(Title.GetValueOnAnyThread().Len(), 4);
				EXPECT_GE(Console.FindConsoleVariable(TEXT("test.Factor"))->GetFloat(), 0.5f);
			}
		});
	for (int32 value = 3; value < 2000; ++value)
	{
		Amount->Set(value);
		Title->Set(*FString::Printf(TEXT("Title %d"), value));
		FactorVariable->Set(float(value));
	}
	isDone = true;
	reader.join();
}

TEST_F(FConsole, ListsGraphicsMemoryAsTable)
{
	const FDelegateHandle handle = FCoreDelegates::OnGetGraphicsResources.AddLambda(
		[](TArray<FGraphicsResource>& resources)
		{
			resources.Append({{TEXT("Small"), TEXT("Buffer"), 1}, {TEXT("Sky"), TEXT("Texture"), 3 << 19},
				{TEXT("Sea"), TEXT("Texture"), 1 << 20}});
		});
	FLogCapture capture;
	Enter(TEXT("rhi.DumpResourceMemory 2 -csv"));
	FCoreDelegates::OnGetGraphicsResources.Remove(handle);
	const TArray<FLogLine> lines = capture.GetLines();
	ASSERT_EQ(lines.Num(), 3);
	EXPECT_EQ(lines[0].Category, FName(TEXT("RHIResources")));
	EXPECT_TRUE(lines[0].Text.StartsWith(TEXT("Name")));
	EXPECT_EQ(lines[1].Text, TEXT("Sky,Texture,1.500"));
	EXPECT_EQ(lines[2].Text, TEXT("Sea,Texture,1.000"));
}
