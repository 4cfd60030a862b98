import type { MessengerServices } from '#messenger/services.ts';
import type { Rewriting } from './rules/records.ts';

/** What the assistant in the writing box can be asked. */
export interface ChatIxo {
  /** Fits the writing box to its words. */
  grow(): void;
  /** Sets and keeps the chat's text size in percent. */
  textSize(percent: number | string): void;
  /** Puts what the server makes of the written words in their place, to be undone; shows its own failure, `loud` also as a notice. */
  rewrite(task: Rewriting, loud?: boolean): Promise<void>;
  /** Puts a text that IXO proposes in place of the written one, as one more step that Undo takes back. */
  propose(text: string): void;
  showPanel(): void;
  /** Searches the internet and shows what was found over the chat. */
  search(query: string): Promise<void>;
  /** Begins to listen, or stops when it already listens so. */
  listen(mode: 'dictate' | 'interpret'): Promise<void>;
  stopListening(words?: string): void;
}

interface PluginListener {
  remove(): unknown;
}
declare module '#windows/apps/app-bridges.ts' {
  interface PhonePlugins {
    TextToSpeech?: {
      /** Done when the words have been spoken. */
      speak(line: { text: string; lang?: string; rate: number; pitch: number; volume: number; category: string }): Promise<void>;
    };
    /** Ends no utterance at a pause by itself. */
    SpeechRecognition?: {
      available(): Promise<{ available: boolean }>;
      requestPermissions(): Promise<{ speechRecognition: string }>;
      start(options: { language?: string; partialResults: boolean; popup: boolean; maxResults: number }): Promise<unknown>;
      stop(): Promise<unknown>;
      addListener(name: 'partialResults', heard: (event: { matches?: string[] }) => void): Promise<PluginListener>;
      addListener(name: 'listeningState', heard: (event: { status?: string }) => void): Promise<PluginListener>;
    };
  }
}

/** What the layer takes of the messenger around it. */
export type ChatIxoServices = Pick<MessengerServices, '$' | 'api' | 'state' | 'toast' | 'loadTeamMessages' | 'loadMessageLatest'> & {
  /** Makes a change to the height of what is shown, and keeps the reader's place in the conversation. */
  whileReading(change: () => void): void;
  /** Calls back whenever the messenger put other words into the writing box: they were sent, an edit began, another chat is open. */
  followPutWords(follower: () => void): void;
  /** Sends what stands in the writing box, as its button does. */
  sendWritten(): void;
  /** Leaves the keyboard in the writing box at a press beside it; false where words are typed on the screen. */
  goOnWriting(): boolean;
  /** Lets the person choose files of this device for the message. */
  chooseFiles(): void;
  /** What either side of the open conversation wrote last, as far as it is shown. */
  lastWords(most: number): { own: string[]; others: string[] };
};

/** What the card maker gets of the chat that it sends to. */
export type CardMakerServices = Pick<ChatIxoServices, 'state' | 'api' | 'toast'> & {
  /** Shows the open conversation as it is now. */
  reload(): Promise<void>;
  /** Lets the member choose a picture of the mailbox's file store, and hands over its address. Nothing is sent. */
  pickCloud(picked: (address: string) => void): Promise<void>;
};

declare module '#page/services.ts' {
  interface Services {
    chatIxo: {
      /** Brings the assistant into the chat's writing box, once; rejects when it cannot be loaded. */
      installChatIxo(given: ChatIxoServices): Promise<ChatIxo>;
      /** Searches the internet and shows what was found over the chat, as soon as the assistant is there. */
      search(query: string): Promise<void>;
      /** Puts a proposed text into the writing box, to be undone; false while the assistant isn't there. */
      propose(text: string): boolean;
    };
    /** Makes a message of pictures of a business card's two sides. The paperclip offers it where its room is on the page. */
    cardMaker: {
      /** Rejects when it cannot be loaded. */
      openCardMaker(given: CardMakerServices): Promise<unknown>;
    };
  }
}
