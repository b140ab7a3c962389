#pragma once

class UUserWidget;

/**
 * Fills the widget's choice `Players`, with which the player decides who may join. Hidden for clients.
 *
 * In the main menu, the choice applies to new games. During a game, it applies immediately. If this needs another kind of session, the game
 * is saved and continues in a new session.
 */
void OfferSessions(UUserWidget& menu);
