// What the controls for pictures do, and where files come in.
import { addToPage } from '#page/add-to-page.ts';
import { openCameraInto } from '#page/device/camera.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { h } from '#ui/h.ts';
import { letterColumn } from '../pages/pages.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { LETTER_WRAP_MODES } from '../rules/wrap-shapes.ts';
import { state } from '../state.ts';
import { carriesFilesOnly } from '../writing/plain-text.ts';
import { bindPlacedLetterAssets } from './asset-moves.ts';
import {
  addLocalLetterAssets,
  closeLetterAssetDialog,
  insertSelectedLetterAsset,
  letterAssetDialogClosed,
  onAssetListScroll,
  openLetterAssetCloud,
  renderLetterAssetList,
  saveDrawnLetterSignature,
  setLetterAssetSource,
} from './asset-picker.ts';
import { insertLetterFiles, letterDragCarriesFiles, letterTransferFiles } from './dropped-files.ts';
import { installLetterLayout } from './layout.ts';
import { removeLetterAsset, resizeLetterAsset, selectedLetterAsset, setLetterAssetWrapMode } from './placed-assets.ts';
import { bindLetterAssetDrawCanvas, resetLetterAssetDrawCanvas } from './signature-pad.ts';

/** Gives the chosen files on, and lets the same ones be chosen again. */
const files = (control: WiringRow['control'], take: (files: File[]) => unknown): WiringRow => ({
  control,
  event: 'change',
  action(_, field) {
    const chosen = [...((field as HTMLInputElement).files ?? [])];
    (field as HTMLInputElement).value = '';
    return chosen.length > 0 && take(chosen);
  },
});
const place = (chosen: File[]): unknown => insertLetterFiles(chosen);
/** Only phones open a camera for a file field. */
const camera = (control: '#letterPictureCamera' | '#letterAssetCamera'): WiringRow => ({
  control,
  event: 'click',
  action(event, field) {
    event.preventDefault();
    return openCameraInto(field as HTMLInputElement, { photoOnly: true });
  },
});

/** Words that are typed there go on in the text. */
const goOnAtPicture = (): void => selectedLetterAsset()?.focus({ preventScroll: true });

addToPage({
  controls: [
    {
      control: '#letterPictureWrap',
      event: 'wired',
      action(_, field) {
        field.replaceChildren(...LETTER_WRAP_MODES.map(([value, label]) => h('option', { value }, label)));
        const goOn = afterChoice(field, goOnAtPicture);
        field.addEventListener('change', () => {
          const block = selectedLetterAsset();
          if (block) setLetterAssetWrapMode(block, (field as HTMLSelectElement).value);
          goOn();
        });
      },
    },
    {
      control: '#letterPictureSize',
      event: 'wired',
      action: (_, slider) => slider.addEventListener('change', afterChoice(slider, goOnAtPicture)),
    },
    {
      control: '#letterPictureSize',
      event: 'input',
      action(_, field) {
        const block = selectedLetterAsset();
        if (!block) return;
        resizeLetterAsset(block, Number((field as HTMLInputElement).value));
        invalidateLetterCertification();
      },
    },
    click('#letterPictureRemove', () => {
      const block = selectedLetterAsset();
      if (block) removeLetterAsset(block);
    }),
    click('#letterSignatureCloud', () => openLetterAssetCloud('signature')),
    click('#letterStampCloud', () => openLetterAssetCloud('stamp')),
    click('#letterPictureCloud', () => openLetterAssetCloud('image')),
    files('#letterPictureFiles', place),
    files('#letterPicturePhotos', place),
    files('#letterPictureCamera', place),
    camera('#letterPictureCamera'),
    {
      control: '#letterCreatorDialog',
      event: 'dragover',
      action(event) {
        if (!letterDragCarriesFiles(event as DragEvent)) return;
        event.preventDefault();
        (event as DragEvent).dataTransfer!.dropEffect = 'copy';
      },
    },
    {
      control: '#letterCreatorDialog',
      event: 'wired',
      action(_, dialog) {
        // Before the pages take what is dropped for words.
        dialog.addEventListener(
          'drop',
          (event) => {
            const dropped = letterTransferFiles(event.dataTransfer);
            if (dropped.length === 0) return;
            event.preventDefault();
            event.stopPropagation();
            void insertLetterFiles(dropped, event.clientX, event.clientY);
          },
          true,
        );
        letterColumn().addEventListener('paste', ({ clipboardData }) => {
          if (carriesFilesOnly(clipboardData)) void insertLetterFiles(letterTransferFiles(clipboardData));
        });
        bindPlacedLetterAssets();
        bindLetterAssetDrawCanvas();
        state.letterLayout = installLetterLayout();
      },
    },
    { control: '[data-letter-asset-source]', event: 'click', action: (_, tab) => setLetterAssetSource(tab.dataset.letterAssetSource) },
    { control: '#letterAssetSearch', event: 'input', action: () => renderLetterAssetList() },
    files('#letterAssetLocal', addLocalLetterAssets),
    files('#letterAssetFolder', addLocalLetterAssets),
    camera('#letterAssetCamera'),
    files('#letterAssetCamera', (taken) => {
      closeLetterAssetDialog();
      return insertLetterFiles(taken);
    }),
    { control: '#letterAssetList', event: 'scroll', action: onAssetListScroll },
    click('#letterAssetDrawClear', resetLetterAssetDrawCanvas),
    click('#letterAssetDrawSave', saveDrawnLetterSignature),
    click('#letterAssetInsert', insertSelectedLetterAsset),
    click('#letterAssetClose', closeLetterAssetDialog),
    { control: '#letterAssetDialog', event: 'close', action: letterAssetDialogClosed },
  ],
});
