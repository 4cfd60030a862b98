// The files of view tests come one after the other in the same browser: each begins on a device that remembers nothing of the last.
localStorage.clear();
sessionStorage.clear();
// The page around them stays, and what it has noted of somebody's hands.
Object.assign(window.top!, { zuntWritesOn: undefined, zuntPressedFrom: undefined, zuntLastPress: undefined });
