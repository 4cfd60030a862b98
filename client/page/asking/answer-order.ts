/**
 * Keeps late answers about one thing from putting old data back over newer. A read asks, when its answer is there, whether it is still
 * wanted: not when a newer read or a write was answered since it began. A write's answer always counts; `write` gives what to call at its
 * end, which says whether to read once more, because writes overlapped and nobody knows whose answer is the latest.
 */
export function answerOrder(): { read(): () => boolean; write(): (answered: boolean) => boolean } {
  let begun = 0;
  let answered = 0;
  let writing = 0;
  let overlapped = false;
  return {
    read() {
      const mine = ++begun;
      return () => {
        if (mine <= answered) return false;
        answered = mine;
        return true;
      };
    },
    write() {
      if (writing > 0) overlapped = true;
      writing += 1;
      return (isAnswered) => {
        writing -= 1;
        if (isAnswered) answered = begun;
        const isUncertain = overlapped && writing === 0;
        if (isUncertain) overlapped = false;
        return isUncertain;
      };
    },
  };
}
