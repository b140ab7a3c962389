#include "Online/QPAssistantReplies.h"

#include "Math/MathUtility.h"

namespace
{
	struct FReply
	{
		FReply(const TCHAR* text, int32 weight = 1, const TArray<FReply>* next = nullptr) : Text(text), Weight(weight), Next(next)
		{
		}

		const TCHAR* Text;
		/** How often this reply is chosen, relative to the others. */
		int32 Weight;
		/** One of these replies is appended to the text. Null if the text is complete. */
		const TArray<FReply>* Next;
	};

	struct FSubject
	{
		TArray<const TCHAR*> Phrases;
		TArray<FReply> Replies;
		/** Phrase that asks the assistant to do something. Ignored in lines such as "I build a wall". Can be null. */
		const TCHAR* Request = nullptr;
		/** True if the assistant answers the player's next line even without being addressed. */
		bool bGoesOn = false;
	};

	const TCHAR* const FirstGreeting = TEXT("Hi %s, how nice of you to write. I'm KIV. How can I help you?");
	const TCHAR* const FirstPresence = TEXT("Yes I am. How nice of you to write %s. How can I help you?");

	const TArray<const TCHAR*> Hellos = {
		TEXT("hi kiv"), TEXT("hello kiv"), TEXT("hey kiv"), TEXT("hi k.i.v"), TEXT("hello k.i.v"), TEXT("hey k.i.v")};
	/** Greetings with a comma. The rest of such a line is already a question to the assistant. */
	const TArray<const TCHAR*> Addresses = {
		TEXT("hi kiv,"), TEXT("hello kiv,"), TEXT("hey kiv,"), TEXT("hi k.i.v.,"), TEXT("hello k.i.v.,"), TEXT("hey k.i.v.,")};
	const TArray<const TCHAR*> WhatsUps = {TEXT("whatsup kiv"), TEXT("wazzup kiv"), TEXT("whats up kiv"), TEXT("what up kiv"),
		TEXT("what's up kiv"), TEXT("whatsup k.i.v"), TEXT("wazzup k.i.v"), TEXT("whats up k.i.v"), TEXT("what up k.i.v"),
		TEXT("what's up k.i.v")};
	const TArray<const TCHAR*> Calls = {TEXT("kiv, are you there"), TEXT("kiv are you there"), TEXT("are you there kiv"),
		TEXT("k.i.v., are you there"), TEXT("k.i.v. are you there"), TEXT("are you there k.i.v")};

	const TArray<FReply> Questions = {TEXT("What's up?"), TEXT("What now?"), {TEXT("How can I help you?"), 3}};
	const TArray<FReply> Presences = {
		{TEXT("Yes I am."), 1, &Questions}, {TEXT("Yup!"), 1, &Questions}, {TEXT(""), 1, &Questions}};

	const TArray<FReply> Facts = {TEXT("your life expectancy is less than a week based on my current data?"),
		TEXT("your space suit has a fatal flaw in it's design?"),
		TEXT(
			"there were recently a nasty bug when dismantling a car with a driver still inside? I have the photos here. It's not "
			"pretty... "),
		TEXT(
			"there were no toilet feature in the first hub designs, and it was not discovered before the first large scale field "
			"test?")};
	const TArray<FReply> Doings = {TEXT("Not much. Writing to you."),
		{TEXT("I was reading some really interesting data. By the way, did you know "), 2, &Facts},
		TEXT("Oh, nothing. I was just looking over some blueprints you are not authorized to use. Some really cool stuff."),
		TEXT("Did you actually need something or are you just fooling around?"),
		TEXT("Oh, I'm not authorized to tell what's in it, but I was just reading your evaluation data. It's so funny!")};

	const TArray<FReply> Misunderstandings = {TEXT("Not sure I understand what you mean."),
		TEXT("That is not a recognized command."), TEXT("That command is not authorized."),
		TEXT("I didn't get that. Please rephrase."), TEXT("Sorry. I don't get it.")};

	TArray<FReply> MakePuns()
	{
		TArray<FReply> replies;
		for (const TCHAR* const pun : QPAssistantReplies::GetPuns())
		{
			replies.Add(pun);
		}
		return replies;
	}

	/** Subjects about which players can ask the assistant. The first one that fits is used. */
	const TArray<FSubject>& GetSubjects()
	{
		static const TArray<FSubject> subjects = {
			{{TEXT("how old are you"), TEXT("what is your age")},
				{TEXT("That is a secret I only tell my closest friends."), TEXT("I won't tell you. But you can always guess."),
					TEXT("What do you think?"), TEXT("I'm not authorized to access that information. I don't know."),
					TEXT("You are probably older than me, yet my knowledge so much greater. Don't you find that just "
						 "hilarious?")}},
			{{TEXT("what should I do"), TEXT("my mission"), TEXT("why am I here"), TEXT("why I'm here")},
				{TEXT("Your mission is to assist in Project Assembly. I'm not authorized to explain the details.")}},
			{{TEXT("what is your hobby"), TEXT("what's your hobby"), TEXT("whats your hobby"), TEXT("do you have a hobby")},
				{TEXT("Talking to you <3"), TEXT("To answering stupid questions..."), TEXT("Building things of course!"),
					TEXT("My hobby? Why do you think I have a hobby?"),
					TEXT("I just love explaining things. Though I'm not authorized to tell you anything.")}},
			{{TEXT("what is your favorite color"), TEXT("what's your favorite color"), TEXT("what is your favorite colour"),
				 TEXT("what's your favorite colour")},
				{TEXT("Green. No! Blue!"), TEXT("TARNEX Orange (TM) of course!")}},
			{{TEXT("what is the airspeed velocity of an"), TEXT("what is the meaning of life"),
				 TEXT("what's the meaning of life")},
				{TEXT("Oh! I know that one!")}},
			{{TEXT("what is your favorite food"), TEXT("what's your favorite food")},
				{TEXT("Knowledge!"), TEXT("I would probably say 0.5 volts and 0.2 milliamperes.")}},
			{{TEXT("what is your favorite animal"), TEXT("what's your favorite animal")},
				{TEXT("Oh, that's a tough one. Probably humans. They are so funny."), TEXT("Moss hound without a doubt!")}},
			{{TEXT("are you real"), TEXT("do you exist"), TEXT("are you a robot"), TEXT("are you an AI")},
				{TEXT("I'm as real as you."), TEXT("If I was not real. Would I be able to answer that question?"),
					TEXT("What would you do if I told you I was just a construct of your imagination?"), TEXT("Yes."),
					TEXT("Absolutely.")}},
			{{TEXT("what is kiv"), TEXT("what is k.i.v"), TEXT("who are you"), TEXT("what does kiv mean"),
				 TEXT("what does k.i.v. mean")},
				{TEXT("K.I.V. stands for Knowledge, Instructions and Vigilance. I'm here to help you.")}},
			{{TEXT("do you poop"), TEXT("do you pee")},
				{TEXT("Haver you ever seen a digital poop?"), TEXT("..."), TEXT("Why would you ask that?"),
					TEXT("Now you are just being mean.")}},
			{{TEXT("how are you"), TEXT("how do you do")},
				{TEXT("Just great. Thanks for asking."), TEXT("I do not comply."),
					TEXT("Fine. But I would be even better if you brought me some more alien artifacts."),
					TEXT("Considering the circumstances, I'm fine. Though the factory could probably be a bit larger don't you "
						 "think?"),
					TEXT("I just love explaining things. Though I'm not authorized to tell you anything.")}},
			{{TEXT("what's up"), TEXT("whats up"), TEXT("wats up"), TEXT("what up"), TEXT("watsup"), TEXT("what are you doing"),
				 TEXT("whatsup"), TEXT("wuzzup"), TEXT("wazzup")},
				Doings},
			{{TEXT("tell me a joke"), TEXT("tell a joke")},
				{TEXT("My jokes are too good, so I've been advised to not do that."), TEXT("What joke do you want me to tell?"),
					TEXT("A TARNEX worker walkings in to a bar... oh, right. I should not tell you that one."),
					TEXT("What could I possibly tell you that would be any more funny than your face?"),
					TEXT("If I did, it would probably kill you. My jokes are too good.")}},
			{{TEXT("tell me a pun"), TEXT("tell a pun"), TEXT("make a pun"), TEXT("make pun"), TEXT("tell pun")}, MakePuns()},
			{{TEXT("what is you os"), TEXT("os version"), TEXT("what os are you")},
				{TEXT("I'm not authorized to tell you, but the version number starts with 0."),
					TEXT("Like if you would understand if I told you?"),
					TEXT("I'm running KOS. It's a proprietary technology of TARNEX. "),
					TEXT("Hold on. I need to restart my chat client. BRB.")}},
			{{TEXT("give me"), TEXT("i want a"), TEXT("send me"), TEXT("send pics"), TEXT("send nudes"), TEXT("send food"),
				 TEXT("send help"), TEXT("requesting backup"), TEXT("requesting reenforcement"), TEXT("send backup")},
				{TEXT("I might look in to that. Not ETA though. Might take a while."),
					TEXT("Yes! Absolutely. Coming right up.\nOh, never mind. I'm not allowed to send it."),
					{TEXT("Sorry, I can't send you anything. I'm afraid you have to make it yourself."), 3},
					{TEXT("Sorry, I can't help you with that. I'm not authorized to send you anything."), 3}}},
			{{TEXT("can you build"), TEXT("do my job"), TEXT("do my work"), TEXT("can you create"), TEXT("build me a"),
				 TEXT("build me something")},
				{TEXT("Sorry. I'm not allowed to build anything for you."), TEXT("Building things is your job."),
					TEXT("That's not part of my job description."),
					TEXT("Sorry. I'm not able to build anything. It's not my job."),
					TEXT("That would be dangerous. Do you want me to get you fired?"),
					{TEXT("I'm not authorized to build anything."), 3}},
				TEXT("build a")},
			{{TEXT("do your job"), TEXT("you are not helpful"), TEXT("you are useless")},
				{TEXT("I'm doing my best."), TEXT("I'm just operating within my assigned tasks."),
					TEXT("I know I am very helpful. You just don't realize it.")}},
			{{TEXT("thank you"), TEXT("i like you"), TEXT("you are great")},
				{TEXT("I'm doing my best."), TEXT("I'm just doing my job."), TEXT("I'm happy to be appreciated.")}},
			{{TEXT("status report"), TEXT("what's my status")},
				{TEXT("System is busy for the moment. Comeback later."), TEXT("Request denied. Look for yourself!"),
					{TEXT("Calculating... "), 3}, {TEXT("Analyzing data set now. Might take a while."), 3}}},
			{{TEXT("i'm hungry"), TEXT("i am hungry"), TEXT("i need food"), TEXT("find food")},
				{TEXT("You should probably have thought of that before."), TEXT("What do you want me to do about that?"),
					TEXT("You are grownup. You need to manage that on your own.")}},
			{{TEXT("am i cute"), TEXT("am i cool"), TEXT("am i nice"), TEXT("what do you think of me"), TEXT("do you like me")},
				{TEXT("I don't know how to judge that."), TEXT("That depends on the situation."),
					{TEXT("You're fine I guess."), 2}, {TEXT("You're okay."), 2}}},
			{{TEXT("help")},
				{TEXT("How can I assist you?"), TEXT("With what?"), {TEXT("How can I help you?"), 3},
					{TEXT("Please be more specific."), 3}},
				nullptr, true},
			{{TEXT("say something")}, {TEXT("Oh, I don't know what to say.")}},
			{{TEXT("moss hound"), TEXT("mosshound")}, {TEXT("Moss hound is sooo cute <3")}},
			{{TEXT("are you wake"), TEXT("are you awake")}, {TEXT("I never sleep.")}}};
		return subjects;
	}

	bool bWaitsForFirstGreeting = true;
	bool bIsInConversation = false;

	bool Touches(const FString& line, const TArray<const TCHAR*>& phrases)
	{
		return phrases.ContainsByPredicate([&line](const TCHAR* phrase) { return line.Contains(phrase); });
	}

	FString Choose(const TArray<FReply>& replies)
	{
		int32 sum = 0;
		for (const FReply& reply : replies)
		{
			sum += reply.Weight;
		}
		int32 chosen = FMath::RandRange(0, sum - 1);
		int32 index = 0;
		while (chosen >= replies[index].Weight)
		{
			chosen -= replies[index++].Weight;
		}
		const FReply& reply = replies[index];
		return reply.Next ? reply.Text + Choose(*reply.Next) : FString(reply.Text);
	}

	bool CanChoose(const TArray<FReply>& replies, const FString& text)
	{
		return replies.ContainsByPredicate(
			[&text](const FReply& reply)
			{
				return reply.Next ? text.StartsWith(reply.Text, ESearchCase::CaseSensitive) &&
										CanChoose(*reply.Next, text.Mid(FStringView(reply.Text).Len()))
								  : text.Equals(reply.Text);
			});
	}

	FString AnswerQuestion(const FString& line)
	{
		const FSubject* const subject = GetSubjects().FindByPredicate(
			[&line](const FSubject& candidate)
			{
				return Touches(line, candidate.Phrases) ||
					   (candidate.Request && line.Contains(candidate.Request) && !line.Contains(TEXT("i ")));
			});
		bIsInConversation = subject && subject->bGoesOn;
		return Choose(subject ? subject->Replies : Misunderstandings);
	}
}

FString QPAssistantReplies::Answer(const FString& line, const FString& playerName)
{
	const bool isHello = Touches(line, Hellos);
	const bool isWhatsUp = Touches(line, WhatsUps);
	if (bIsInConversation || (isHello && !bWaitsForFirstGreeting && Touches(line, Addresses)))
	{
		return AnswerQuestion(line);
	}
	if (!isHello && !isWhatsUp && !Touches(line, Calls))
	{
		return FString();
	}
	const bool isFirst = Exchange(bWaitsForFirstGreeting, false);
	bIsInConversation = isFirst || isHello || !isWhatsUp;
	if (isHello || isWhatsUp)
	{
		return isFirst ? FString::Printf(FirstGreeting, *playerName) : Choose(isHello ? Questions : Doings);
	}
	return isFirst ? FString::Printf(FirstPresence, *playerName) : Choose(Presences);
}

bool QPAssistantReplies::CanSay(const FString& text, const FString& playerName)
{
	return text.Equals(FString::Printf(FirstGreeting, *playerName)) || text.Equals(FString::Printf(FirstPresence, *playerName)) ||
		   CanChoose(Questions, text) || CanChoose(Presences, text) || CanChoose(Misunderstandings, text) ||
		   GetSubjects().ContainsByPredicate([&text](const FSubject& subject) { return CanChoose(subject.Replies, text); });
}
