import { whenBroken } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { styled } from './outer-page.ts';
import { fitLarge, openLarge, shutOf } from './popup.ts';
import { saveLink } from './save-link.ts';

/** Plays a film at once, with its sound: the press that opened it allows that. */
export function showVideo(address: string, name: string): void {
  // The keyboard begins there: the space bar stops it.
  const film = styled(h('video', { src: address, controls: true, playsinline: true, autoplay: true, tabindex: 0 }), {
    display: 'block',
    background: '#000',
    outline: 'none',
  });
  const node = h('div', {}, film);
  node.append(shutOf(node));
  const fit = (): void => fitLarge(film, film.videoWidth, film.videoHeight);
  film.addEventListener('loadedmetadata', fit);
  openLarge(node, { label: name || 'Video', kind: 'is-video', isTight: true, resize: fit, closing: () => film.pause() });
  whenBroken(film, () => {
    const link = styled(saveLink(address, name || 'Video'), { display: 'block', padding: '48px 28px 28px', background: '#fff' });
    film.replaceWith(link);
  });
  // Refused, it waits for its own button.
  film.play().catch(() => {});
}
