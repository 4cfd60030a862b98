// The stickers that come with the platform. `tools/draw-stickers.ts` draws one picture for each name.

export interface Drawn {
  name: string;
  label: string;
  /** What else people call it, for the search. */
  words: string;
}
const drawn = (name: string, label: string, words: string): Drawn => ({ name, label, words });

export const PACKS: readonly { id: string; name: string; stickers: readonly Drawn[] }[] = [
  {
    id: 'ixo',
    name: 'IXO',
    stickers: [
      drawn('hello', 'Hello', 'hi wave good day welcome'),
      drawn('love', 'Love', 'heart hearts kiss'),
      drawn('haha', 'Haha', 'laugh laughing tears fun joke'),
      drawn('thanks', 'Thank you', 'thanks flower grateful please'),
      drawn('yes', 'Yes', 'ok okay agreed thumb up good'),
      drawn('wow', 'Wow', 'surprised surprise oh'),
      drawn('party', 'Party', 'birthday congratulations hat confetti'),
      drawn('think', 'Let me think', 'question hmm idea wait'),
      drawn('sorry', 'Sorry', 'sad tear cry miss'),
      drawn('night', 'Good night', 'sleep moon tired bed'),
    ],
  },
  {
    id: 'dog',
    name: 'Good dog',
    stickers: [
      drawn('dog', 'Cool', 'happy dog sunglasses sun holiday'),
      drawn('dog-happy', 'Happy', 'dog glad smile'),
      drawn('dog-love', 'In love', 'dog heart hearts'),
      drawn('dog-party', 'Birthday dog', 'dog party hat congratulations'),
      drawn('dog-wow', 'Really?', 'dog wow surprised'),
      drawn('dog-flower', 'For you', 'dog flower thanks'),
      drawn('dog-sad', 'Miss you', 'dog sad sorry'),
      drawn('dog-sleepy', 'Sleepy', 'dog tired night sleep'),
    ],
  },
  {
    id: 'day',
    name: 'Every day',
    stickers: [
      drawn('coffee', 'Coffee', 'cup tea break morning'),
      drawn('sun', 'Good morning', 'sun sunshine summer'),
      drawn('flowers', 'Flowers', 'bouquet thanks congratulations'),
      drawn('cake', 'Cake', 'birthday candles party'),
      drawn('gift', 'Gift', 'present birthday christmas'),
      drawn('cheers', 'Cheers', 'champagne glasses celebrate new year'),
      drawn('trophy', 'Well done', 'cup win winner bravo star'),
      drawn('rocket', 'Here we go', 'rocket start launch fast'),
    ],
  },
];

/** Moving pictures, by the mood that they stand for. */
export const MOVING: readonly Drawn[] = [
  drawn('hi-ixo', 'Hi', 'hello wave'),
  drawn('hi-dog', 'Hi there', 'hello dog'),
  drawn('hi-hand', 'Hi, hello', 'hand wave'),
  drawn('haha-ixo', 'Haha', 'laugh tears fun'),
  drawn('haha-dog', 'Haha, good one', 'laugh dog fun'),
  drawn('haha-two', 'Haha, both of us', 'laugh friends fun'),
  drawn('love-ixo', 'Love', 'hearts kiss'),
  drawn('love-heart', 'Love, with all my heart', 'heart beat'),
  drawn('love-dog', 'Love you', 'dog hearts'),
  drawn('thanks-ixo', 'Thanks', 'thank you flower'),
  drawn('thanks-flowers', 'Thanks a lot', 'thank you flowers bouquet'),
  drawn('thanks-dog', 'Thanks, friend', 'thank you dog flower'),
  drawn('wow-ixo', 'Wow', 'surprised oh'),
  drawn('wow-rocket', 'Wow, up it goes', 'rocket start launch'),
  drawn('wow-dog', 'Wow, really?', 'dog surprised'),
  drawn('yes-ixo', 'Yes', 'ok okay thumb good'),
  drawn('yes-tick', 'Yes, done', 'ok okay tick check ready'),
  drawn('yes-dog', 'Yes, yes', 'dog nod ok'),
  drawn('party-ixo', 'Party', 'birthday congratulations confetti'),
  drawn('party-balloons', 'Party time', 'birthday balloons'),
  drawn('party-cheers', 'Party, cheers', 'champagne glasses celebrate'),
  drawn('morning-sun', 'Good morning', 'sun sunrise day'),
  drawn('morning-coffee', 'Good morning, coffee first', 'cup tea break'),
  drawn('morning-ixo', 'Good morning, sleepy', 'wake up tired'),
];
