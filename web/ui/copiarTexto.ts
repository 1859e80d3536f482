import { avisar } from '@/ui/avisos.tsx'

/** Puts a text where the person can paste it, and says so in these words; tells whether that worked. */
export async function copiarTexto(
  texto: string,
  aviso?: string,
  alFallar = 'No se pudo copiar',
): Promise<boolean> {
  const copiado = await escribir(texto)
  if (!copiado) avisar.error(alFallar)
  else if (aviso) avisar.exito(aviso)
  return copiado
}

async function escribir(texto: string): Promise<boolean> {
  try {
    // A page that came without encryption, as from a server within the restaurant, has no clipboard.
    if (!navigator.clipboard) return escribirALaAntigua(texto)
    await navigator.clipboard.writeText(texto)
    return true
  } catch {
    return false
  }
}

function escribirALaAntigua(texto: string): boolean {
  let escrito = false
  const alCopiar = (evento: ClipboardEvent) => {
    evento.clipboardData?.setData('text/plain', texto)
    evento.preventDefault()
    escrito = true
  }
  document.addEventListener('copy', alCopiar, { capture: true })
  document.execCommand('copy')
  document.removeEventListener('copy', alCopiar, { capture: true })
  return escrito
}
