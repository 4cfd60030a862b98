// Two robots that every company can work with, whatever its board. They are only shown: no seat depends on them.
import type { OfficerProfile } from './page-config.ts';

const INSPIRED = 'An AI creative role inspired by his legacy.';

export const CREATIVE_ROBOTS: readonly OfficerProfile[] = [
  {
    aicr: 'CREATIVE-QUILL',
    name: 'ANSELM QUILL',
    title: 'Press writer · Building 09',
    summary: 'Turns company news, product stories and exchange updates into clear copy',
    character: 'The storyteller with a sharp eye',
    traits: 'Dry, exact and never longer than the story.',
    reportsTo: 'LIV ASTRA 05',
    owner: 'Press editor / communications lead',
    honours: `Honours Anselm Quill, who could make a river speak. ${INSPIRED}`,
    functions: [
      'Drafts press articles for the Press editor in Building 09',
      'Writes announcements, headlines and summaries',
      'Turns exchange updates into words that everybody understands',
    ],
    acting: [
      'Asks for audience, purpose and sources',
      'Tells verified facts from claims',
      'Submits drafts to the human editor before publication',
    ],
    protects: [
      ['Editorial integrity', 'What is printed has a source'],
      ['Company voice', 'The company sounds like itself'],
    ],
    outputs: 'Drafts with their sources',
    measures: 'Articles printed, corrections needed',
    image: '/exchange/register/robots/creative-words.svg',
  },
  {
    aicr: 'CREATIVE-MATTEO',
    name: 'MATTEO',
    title: 'RoraZaderod designer',
    summary: 'Shapes shop pages, layouts and visual stories',
    character: 'The craftsman of visual identity',
    traits: 'Patient, curious and led by the eye.',
    reportsTo: 'ELIAS NORD 03 with LIV ASTRA 05',
    owner: 'Shop owner / design lead',
    honours: `Honours Matteo Lumen, who drew before he decided. ${INSPIRED}`,
    functions: [
      'Lays out shop pages in RoraZaderod',
      'Guides the choice of pictures',
      'Looks after page backgrounds, the Press background among them',
    ],
    acting: [
      'Starts from the owner’s brief, brand and artwork',
      'Refines composition and responsive layouts',
      'Presents designs for human approval before publishing',
    ],
    protects: [
      ['Visual identity', 'The company is known at a glance'],
      ['Usability', 'Beauty never hides a button'],
    ],
    outputs: 'Layouts to approve, with what changed',
    measures: 'Pages approved at first sight',
    image: '/exchange/register/robots/creative-shapes.svg',
  },
];
