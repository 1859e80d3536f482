import { useState } from 'react'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'
import { guardarImpresoraArea } from '@/printing/comandera/guardarComandera.ts'
import { impresoraEditable } from '@/printing/comandera/impresoraConfig.ts'
import { anchoPapel, impresoraDeArea } from '@/printing/comandera/normalizarImpresora.ts'
import { ImpresoraComanderaEditor } from '@/printing/ImpresoraComanderaEditor.tsx'
import { imprimirPruebaComandera } from '@/printing/imprimirPruebaComandera.ts'
import { validarImpresora } from '@/printing/selector/validarImpresora.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'
import { avisar } from '@/ui/avisos.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface DialogoImpresoraAreaProps {
  readonly area: AreaCocina
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

/** Chooses the printer of one preparation area. */
export function DialogoImpresoraArea({ area, onGuardada, onCerrar }: DialogoImpresoraAreaProps) {
  const [forma, setForma] = useState(() =>
    impresoraEditable(impresoraDeArea(area), anchoPapel(area.impresora_ancho_mm)),
  )

  async function guardar() {
    try {
      await guardarImpresoraArea(area.id, forma)
      avisar.exito(`Impresora de ${area.name} guardada`)
      onGuardada()
      onCerrar()
    } catch (causa) {
      avisar.error(palabrasDelError(causa, 'No se pudo guardar'))
    }
  }

  return (
    <DialogoFormulario
      titulo={`Impresora de ${area.name}`}
      descripcion={`Con la comandera encendida, los platillos de esta área salen en esta impresora con "${area.name.toUpperCase()}" arriba. Sin impresora, salen en la general.`}
      accion="Guardar"
      disabled={validarImpresora(forma) !== null}
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      <ImpresoraComanderaEditor
        idBase={`area-${area.id}`}
        etiquetaNinguna="Ninguna (usa la general)"
        valor={forma}
        onChange={setForma}
        onProbar={(destino, anchoMm) => imprimirPruebaComandera(destino, columnasDe(anchoMm), area.name)}
      />
      <p className="text-sm text-pretty text-muted-foreground">
        La de red imprime desde cualquier Caja de la sucursal; la instalada solo desde la computadora que la
        tiene. "Imprimir prueba" sale desde esta computadora (necesita la app Tavrix Caja, o QZ Tray en el
        navegador).
      </p>
    </DialogoFormulario>
  )
}
