#pragma once

class UUserWidget;

/**
 * Fills the widget's choice `Players`, with which the player decides who may join. Hidden for clients.
 *
 * In the main menu the choice applies to new games, otherwise at once. If that needs another session, the game is saved and continues in a
 * new one.
 */
void OfferSessions(UUserWidget& menu);
