// A file that somebody chose as a letterhead: looked into before it travels.
import { fileBase64 } from '#page/files/file-data.ts';
import { type LetterTemplatePayload, MOST_TEMPLATE_BYTES, templateFormat, templateName } from '../rules/templates.ts';
import { pdfPageCount } from './pdf-pages.ts';

export async function pdfTemplatePayload(file: File | undefined): Promise<LetterTemplatePayload> {
  if (!file || file.size > MOST_TEMPLATE_BYTES) throw new Error('Select a PDF, PNG, JPEG or WEBP template up to 25 MB');
  const format = templateFormat(new Uint8Array(await file.slice(0, 12).arrayBuffer()));
  if (!format) throw new Error('Select a PDF, PNG, JPEG or WEBP file up to 25 MB');
  const pageCount = format === 'pdf' ? await pdfPageCount(new Uint8Array(await file.arrayBuffer())) : 1;
  return { format, fileName: file.name, name: templateName(file.name, format), pageCount, contentBase64: await fileBase64(file) };
}
