// A film alone, for whoever has its link.
import { whenBroken } from '#page/files/second-try.ts';

whenBroken(document.querySelector('video')!);
