// What the controls for writing with the assistant do.
import { addToPage } from '#page/add-to-page.ts';
import { click } from '#page/wiring.ts';
import { $ } from '../dom.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { listBesideText } from '../writing/writing-controls.ts';
import { submitLetterIxoMessage } from './conversation.ts';
import { askLetterZunt, undoLetterAi } from './drafting.ts';
import { createGreetingCard } from './greeting-card.ts';
import { keepInstruction } from './instruction.ts';
import './letter-actions.ts';
import { insertLetterVideo } from './video-card.ts';

addToPage({
  controls: [
    { control: '#letterAiInstruction', event: 'input', action: keepInstruction },
    click('#letterAiRun', () => askLetterZunt('draft')),
    listBesideText('#letterAiPreset', (value, goOn) => {
      $('#letterAiPreset').value = '';
      if (!value) return;
      // On a phone the keyboard would cover what he rewords.
      if (!matchMedia('(pointer: coarse)').matches) goOn();
      void askLetterZunt(value as Parameters<typeof askLetterZunt>[0]);
    }),
    click('#letterAiCard', createGreetingCard),
    click('#letterUndoAi', undoLetterAi),
    click('#letterInsertVideo', () => requireLetterMailbox('insert a video') && $('#letterVideoFile').click()),
    {
      control: '#letterVideoFile',
      event: 'change',
      action(_, field) {
        const file = (field as HTMLInputElement).files?.[0];
        (field as HTMLInputElement).value = '';
        return file && insertLetterVideo(file);
      },
    },
    {
      control: '#letterIxoForm',
      event: 'submit',
      action(event) {
        event.preventDefault();
        const { value } = $('#letterIxoInput');
        $('#letterIxoInput').value = '';
        return submitLetterIxoMessage(value);
      },
    },
  ],
});
