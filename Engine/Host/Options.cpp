#include "Options.h"

#include "Misc/CommandLine.h"
#include "Misc/Parse.h"

namespace
{
	void CheckPort(FString& outError)
	{
		FString text;
		int32 port = 0;
		const TCHAR* const line = FCommandLine::Get();
		if (FParse::Value(line, TEXT("port="), text) && !(FParse::Value(line, TEXT("port="), port) && port > 0 && port < 65536))
		{
			outError = FString::Printf(TEXT("-port needs a number from 1 to 65535, not \"%s\""), *text);
		}
	}

	void ReadSeconds(const TCHAR* key, double& out, FString& outError)
	{
		FString text;
		if (FParse::Value(FCommandLine::Get(), key, text) && !(FParse::Value(FCommandLine::Get(), key, out) && out > 0.))
		{
			outError = FString::Printf(TEXT("-%s needs a number of seconds above 0, not \"%s\""), key, *text);
		}
	}
}

FHostOptions FHostOptions::Read(FString& outError)
{
	const TCHAR* const line = FCommandLine::Get();
	FHostOptions options;
	options.ShowHelp = FParse::Param(line, TEXT("help")) || FParse::Param(line, TEXT("-help")) || FParse::Param(line, TEXT("h"));
	options.DedicatedServer = FParse::Param(line, TEXT("server"));
	CheckPort(outError);
	ReadSeconds(TEXT("FixedStep="), options.FixedStep, outError);
	ReadSeconds(TEXT("PlayFor="), options.PlayFor, outError);
	FString commands;
	FParse::Value(line, TEXT("ExecCmds="), commands, false);
	commands.ParseIntoArray(options.Commands, TEXT(","));
	constexpr double longestStep = 1.;
	if (options.FixedStep > longestStep)
	{
		outError = TEXT("-FixedStep cannot be more than a second");
	}
	return options;
}

const char* FHostOptions::GetHelp()
{
	return R"(Usage: ./run [MAP or ADDRESS][?option=value...] [switches]

  ./run                        host the sample game and play in it
  ./run FlatGround             play that map alone; FlatGround?listen lets others join
  ./run 127.0.0.1              join a game that is hosted there
  ./run -server                host without playing

  -Login=NAME                  who plays; two people on one machine need two names
  -port=NUMBER                 where a host listens (7777)
  -log[=NAME]                  write a log file as well
  -LogCmds="LogNet Verbose"    how much which part of the log tells
  -FixedStep=SECONDS           give each frame that much game time, and play as fast as frames go
  -PlayFor=SECONDS             end after that much game time
  -ExecCmds="ONE,ANOTHER"      console commands to begin with: "PlayRound" lets the player go through the sample game by itself

Lines on standard input are console commands, e.g. "slomo 2"; "quit" ends the game, and so does Ctrl+C.
)";
}
