import { useState } from 'react'
import { esPdf, urlFirmadaEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { CUBO_DE_COMPROBANTES } from '@/finance/registros/comprobantes.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface VerComprobanteProps {
  readonly referencia: string | null
  /** What the receipt is for. */
  readonly nombre: string
  readonly titulo: string
}

/** Shows a record's receipt: a photo here, a PDF in a tab of its own. */
export function VerComprobante({ referencia, nombre, titulo }: VerComprobanteProps) {
  const [foto, setFoto] = useState<string | null>(null)
  const [abriendo, setAbriendo] = useState(false)
  if (!referencia) return '-'

  async function abrir(comprobante: string): Promise<void> {
    // Opened before the address is known: a window that opens later would be blocked as an advertisement.
    const ventana = esPdf(comprobante) ? window.open('', '_blank') : null
    setAbriendo(true)
    const url = await urlFirmadaEvidencia(CUBO_DE_COMPROBANTES, comprobante)
    setAbriendo(false)
    if (!url) {
      ventana?.close()
      return avisar.error('No se pudo abrir la evidencia')
    }
    if (ventana) ventana.location.href = url
    else setFoto(url)
  }

  return (
    <>
      <Button
        variant="outline"
        size="sm"
        aria-label={`Ver el comprobante de ${nombre}`}
        ocupado={abriendo}
        onClick={() => void abrir(referencia)}
        className="pointer-coarse:h-11"
      >
        Ver
      </Button>
      {foto && (
        <Dialogo abierto ancho="grande" titulo={titulo} onCambio={() => setFoto(null)}>
          <img src={foto} alt={`Comprobante de ${nombre}`} className="mx-auto max-h-[70dvh] rounded-lg" />
        </Dialogo>
      )}
    </>
  )
}
