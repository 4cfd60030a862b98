// A PDF is a row of numbered objects, and a table that says where each of them begins.

type Bytes = Uint8Array<ArrayBuffer>;

interface PdfObjects {
  /** The number of an object that is written later, so that others can name it. */
  reserve(): number;
  /** Writes an object and gives its number. */
  write(dictionary: string, stream?: string | Bytes, number?: number): number;
  /** The whole file in parts, in their order. The first object is its root. */
  end(): Bytes[];
}

export function pdfObjects(): PdfObjects {
  const parts: Bytes[] = [];
  const offsets: number[] = [];
  let written = 0;
  const put = (part: string | Bytes): void => {
    const bytes = typeof part === 'string' ? new TextEncoder().encode(part) : part;
    parts.push(bytes);
    written += bytes.length;
  };
  const reserve = (): number => offsets.push(0);

  put('%PDF-1.4\n');
  return {
    reserve,
    write(dictionary, stream, number = reserve()) {
      offsets[number - 1] = written;
      put(`${number} 0 obj\n${dictionary}`);
      if (stream !== undefined) {
        put('\nstream\n');
        put(stream);
        put('\nendstream');
      }
      put('\nendobj\n');
      return number;
    },
    end() {
      const table = written;
      const count = offsets.length + 1;
      const places = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`);
      put(`xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`);
      put(`trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF`);
      return parts;
    },
  };
}
