// No glass inside the column's frame can blur what lies behind the frame, so the column gets the desk's picture, blurred, and
// where it lies.
import { drawScaled, sizeOf } from '#page/files/smaller-picture.ts';
import { hearColumn, tellColumn } from './column-messages.ts';
import { $ } from './dom.ts';

/** Drawn this small, the picture is blurred when it is shown in full size. */
const WIDTH = 96;

export function installDeskPhoto(): void {
  let photo = '';
  const tell = (): void => {
    if (!photo) return;
    const { naturalWidth, naturalHeight } = $('#deskPicture');
    const scale = Math.max(innerWidth / naturalWidth, innerHeight / naturalHeight);
    const [w, h] = [naturalWidth * scale, naturalHeight * scale];
    const { left, top } = $('#columnFrame').getBoundingClientRect();
    tellColumn('desk', { value: { photo, x: (innerWidth - w) / 2 - left, y: (innerHeight - h) / 2 - top, w, h } });
  };
  hearColumn('ready', async () => {
    photo ||= await blurred($('#deskPicture'));
    tell();
  });
  // The column's style says where it stands; its frame's size does not change when it is only carried.
  new MutationObserver(tell).observe($('#column'), { attributeFilter: ['style'] });
  new ResizeObserver(tell).observe($('#columnFrame'));
  addEventListener('resize', tell);
}

async function blurred(picture: HTMLImageElement): Promise<string> {
  await picture.decode();
  const canvas = drawScaled(picture, sizeOf(picture), WIDTH / picture.naturalWidth);
  const small = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  return small ? URL.createObjectURL(small) : '';
}
