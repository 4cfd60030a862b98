// The card of a file that waits to be sent, in a mail or in a chat.
import './attachment-card.css';
import { attachmentType, kindLabel, localKind } from '#files/rules/attachment-kind.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { services } from '../services.ts';
import { attachmentPreviewUrl, type FileItem } from './file-data.ts';
import { attachmentThumbnail } from './pdf-thumbnails.ts';

interface WaitingFile extends FileItem {
  name: string;
  size: number;
}

interface CardActions {
  remove(): void;
  /** Puts a picture into the text, where there is one. */
  insert?(): void;
}

export function attachmentCard(item: WaitingFile, { remove, insert }: CardActions): HTMLElement {
  const { name, size } = item;
  const button = (what: string, title: string, label: string, act: () => void, content: Node | string): HTMLButtonElement => {
    const onclick = (event: Event): void => {
      event.stopPropagation();
      act();
    };
    return h('button', { class: `compose-attachment-${what}`, type: 'button', title, 'aria-label': label, onclick }, content);
  };
  const isPicture = localKind(item) === 'picture' && isHeld(item);
  return h(
    'div',
    { class: 'compose-attachment-card' },
    badge(item),
    button('remove', 'Remove', `Remove ${name || 'attachment'}`, remove, icon('i-x')),
    h('span', { class: 'compose-attachment-name', title: name }, h('strong', {}, name), ` · ${Math.max(1, Math.ceil(size / 1024))} KB`),
    isPicture && insert && button('insert', 'Insert into message', `Insert ${name || 'image'} into the message body`, insert, 'Insert'),
  );
}

const isHeld = ({ contentBase64, file }: WaitingFile): boolean => !!(contentBase64 || file);

/** Shows what the file holds, or its kind. A press opens it. */
function badge(item: WaitingFile): HTMLElement {
  const { name } = item;
  const kind = localKind(item);
  const face = h('b', { class: kind === 'pdf' ? 'pdf' : '' }, kindLabel(name));
  if (!isHeld(item)) return face;
  let film: HTMLVideoElement | undefined;
  if (kind === 'picture') {
    const onerror = (): void => face.replaceChildren('IMAGE');
    face.replaceChildren(h('img', { src: attachmentPreviewUrl(item), draggable: 'false', alt: `Preview: ${name}`, onerror }));
  } else if (kind === 'video') {
    film = showFilm(face, item);
  } else if (kind === 'pdf') {
    void showFirstPage(face, item);
  } else if (attachmentType(item).startsWith('audio/')) {
    face.classList.add('media');
    face.textContent = 'AUDIO';
  }
  const open = (): void => {
    if (film?.paused) {
      void film.play().catch(() => {});
      return;
    }
    film?.pause();
    void services.attachments?.previewLocalAttachment(item);
  };
  face.tabIndex = 0;
  face.role = 'button';
  face.ariaLabel = film ? `Play ${name || 'video'}; activate again to open the full preview` : `Open ${name || 'attachment'}`;
  face.addEventListener('click', open);
  face.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    open();
  });
  return face;
}

function showFilm(face: HTMLElement, item: WaitingFile): HTMLVideoElement {
  const mark = h('span', { class: 'compose-attachment-play', 'aria-hidden': 'true' }, '▶');
  const show = (isShown: boolean) => () => {
    mark.hidden = !isShown;
  };
  const film = h('video', {
    src: attachmentPreviewUrl(item),
    playsinline: true,
    preload: 'metadata',
    onplay: show(false),
    onpause: show(true),
    onended: show(true),
  });
  face.replaceChildren(film, mark);
  return film;
}

async function showFirstPage(face: HTMLElement, item: WaitingFile): Promise<void> {
  face.title = 'Loading first-page preview…';
  try {
    face.replaceChildren(h('img', { src: await attachmentThumbnail(item), draggable: 'false', alt: `First page: ${item.name}` }));
    face.title = 'PDF — first page';
  } catch {
    face.title = 'Thumbnail unavailable — click to open the file';
  }
}
