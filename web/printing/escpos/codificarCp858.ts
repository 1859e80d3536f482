// The upper half of the code page, from 0x80 on. A dot stands for what no restaurant writes: boxes, shades, a florin.
const MITAD_ALTA =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×.' +
  'áíóúñÑªº¿®¬½¼¡«».....ÁÂÀ©....¢¥.' +
  '......ãÃ.......¤ðÐÊËÈ€ÍÎÏ....' +
  '.Ì.ÓßÔÒõÕµþÞÚÛÙýÝ¯´.±.¾¶§÷¸°¨·¹³².\u00a0'

const BYTES = new Map([...MITAD_ALTA].map((letra, lugar) => [letra, 0x80 + lugar]))
BYTES.delete('.')

const DESCONOCIDA = 0x3f

/** Text as receipt printers read it, in the code page that has the euro sign. Commands pass as they are. */
export function codificarCp858(texto: string): Uint8Array {
  return Uint8Array.from(texto, (letra) => {
    const punto = letra.codePointAt(0) ?? DESCONOCIDA
    return punto < 0x80 ? punto : (BYTES.get(letra) ?? BYTES.get(letra.normalize('NFC')) ?? DESCONOCIDA)
  })
}
