#include "ScreenLog.h"

#include "GameFramework/PlayerController.h"
#include "Misc/PlayerTerminal.h"
#include "Pressed.h"
#include "PressLine.h"

void FScreenLog::Invite(float realSeconds)
{
	constexpr float Pause = 1.f;
	TellTime += realSeconds;
	const UQPBaseUI* const screen = TellTime > Pause ? GetScreen() : nullptr;
	TellTime = TellTime > Pause ? 0.f : TellTime;
	TArray<FScreenLine> lines = screen ? ReadScreen(*screen) : TArray<FScreenLine>();
	for (const FScreenLine& line : lines)
	{
		if (line.Window == TEXT("Display_Goal") && !line.Text.IsEmpty() && !Told.Contains(line))
		{
			UE_CLOG(Told.IsEmpty(), LogScreen, Display,
				TEXT("The lines after \"Goal\" tell you what to do next. Type \"Press\" to see everything else"));
			const FScopedLogOnly scope;
			UE_LOG(LogScreen, Display, TEXT("On the screen: %s: %s"), *line.Window, *line.Text);
			Told = {line};
		}
	}
	if (screen)
	{
		// Keeps only the goal, news and messages.
		lines.RemoveAll(
			[](const FScreenLine& line)
			{
				return line.Window != TEXT("Display_Goal") && line.Window != TEXT("Display_News") &&
					   !line.Window.StartsWith(TEXT("Message")) && !line.Window.StartsWith(TEXT("Popup"));
			});
		Text.Show(lines, Pause);
	}
}

void FScreenLog::TellChanges(float realSeconds)
{
	const UQPBaseUI* const screen = GetScreen();
	TArray<FScreenLine> lines = screen ? ReadScreen(*screen) : TArray<FScreenLine>();
	Text.Show(lines, realSeconds);
	const FScopedLogOnly scope;
	// Minimum time in seconds between log lines for changing numbers. Numbers that the player types are logged immediately.
	constexpr float Pause = 3.f;
	TellTime += realSeconds;
	const bool isCounting = TellTime < Pause;
	for (FScreenLine& line : lines)
	{
		const FScreenLine* const before = Told.Contains(line) || !isCounting || line.Text.Contains(TEXT("] \""))
											  ? nullptr
											  : Told.FindByPredicate([&line](const FScreenLine& old)
													{ return old.Window == line.Window && HasOnlyCounted(old.Text, line.Text); });
		line = before ? *before : line;
	}
	TellTime = isCounting ? TellTime : 0.f;
	for (const FScreenLine& line : lines)
	{
		const auto isSameWindow = [&line](const FScreenLine& other) { return other.Window == line.Window; };
		const auto tells = [&](const FScreenLine& other) { return isSameWindow(other) && !other.Text.IsEmpty(); };
		// A window without texts is logged once, by its name.
		const bool isWorthIt =
			!line.Text.IsEmpty() || (!Told.ContainsByPredicate(isSameWindow) && lines.FindByPredicate(isSameWindow) == &line &&
										!lines.ContainsByPredicate(tells));
		UE_CLOG(isWorthIt && !Told.Contains(line), LogScreen, Display, TEXT("On the screen: %s%s%s"), *line.Window,
			line.Text.IsEmpty() ? TEXT("") : TEXT(": "), *line.Text);
	}
	for (const FScreenLine& old : Told)
	{
		const auto isSameWindow = [&old](const FScreenLine& line) { return line.Window == old.Window; };
		UE_CLOG(screen && !lines.ContainsByPredicate(isSameWindow) && Told.FindByPredicate(isSameWindow) == &old, LogScreen,
			Display, TEXT("Gone from the screen: %s"), *old.Window);
	}
	Told = lines;
}

void FScreenLog::TellSounds(const APlayerController* player, float deltaSeconds)
{
	constexpr float Pause = 1.f;
	ListenTime += deltaSeconds;
	if (player && ListenTime > Pause)
	{
		ListenTime = 0.f;
		for (const FString& sound : Ears.Listen(*player))
		{
			LogScreenText(TEXT("Heard"), sound, TEXT("Heard: ") + sound);
		}
	}
}

bool FScreenLog::IsAsking() const
{
	return Told.ContainsByPredicate([](const FScreenLine& line) { return line.Window.StartsWith(TEXT("Popup")); });
}
