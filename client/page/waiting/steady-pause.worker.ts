addEventListener('message', ({ data: { pause, milliseconds } }: MessageEvent<{ pause: number; milliseconds: number }>) => {
  setTimeout(() => postMessage(pause), milliseconds);
});
