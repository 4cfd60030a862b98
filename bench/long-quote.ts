/** A long thread as mail programs write it: much markup round few words, and its pictures inlined. */
export function longQuote(length: number): string {
  const picture = `<img alt="Plan" src="data:image/png;base64,${'iVBORw0K'.repeat(4000)}">`;
  const answer = (index: number): string =>
    `<div class="MsoNormal" style="margin:0 0 12px;font-family:&quot;Calibri&quot;,sans-serif;font-size:11pt;color:#1f2937" onclick="x()"><p><b>Anna Berg</b> &lt;anna@x.example&gt; wrote <i>on day ${index}</i>:</p><table width="100%" cellpadding="0"><tr><td style="padding:8px;background:#fff7ed"><a href="https://x.example/${index}" target="_blank">The plan</a><script>alert(1)</script><br></td></tr></table></div>`;
  const parts: string[] = [];
  let written = 0;
  for (let index = 0; ; index += 1) {
    const part = index % 200 === 0 ? picture : answer(index);
    if (written + part.length > length) return parts.join('');
    parts.push(part);
    written += part.length;
  }
}
