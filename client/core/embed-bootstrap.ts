// Runs before the first paint.
const size = Number(localStorage.getItem('zunt-text-size'));
if (size >= 0.8 && size <= 1.5) document.documentElement.style.setProperty('--zunt-text', String(size));
