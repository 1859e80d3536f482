import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { agruparDiferencias } from '@/inventory/diferencias/Diferencia.ts'
import { darPorRevisadas, leerDiferencias } from '@/inventory/diferencias/leerDiferencias.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** An evening without network leaves hundreds. */
const A_LA_VISTA = 10

/** What the tills left for the managers to look at; nothing where nothing waits. */
export function DiferenciasPorRevisar({ branchId }: { readonly branchId: string | null }) {
  const [revisando, setRevisando] = useState<string | null>(null)
  const { datos, cargar } = useLectura({
    clave: ['reporte-diferencias', branchId],
    leer: () => leerDiferencias(branchId ?? ''),
    activa: branchId !== null,
    alFallar: 'No se pudieron leer las diferencias por revisar.',
  })
  const { hueco, medir } = useLugarGuardado('diferencias-por-revisar', datos && datos.length > 0)
  if (!datos?.length) return hueco

  async function revisar(clave: string, ids: readonly string[]): Promise<void> {
    setRevisando(clave)
    const error = await darPorRevisadas(ids)
    // The reading goes on until it succeeds; the button is there again before.
    await siLlega(cargar())
    setRevisando(null)
    if (error) avisar.error('No se pudieron marcar todas', { descripcion: mensajeDeError(error) })
  }

  return (
    <Seccion
      ref={medir}
      titulo={
        <>
          Diferencias por revisar <Insignia tono="alerta">{datos.length}</Insignia>
        </>
      }
    >
      <ul className="divide-y text-sm">
        {agruparDiferencias(datos).map(({ clave, quien, motivo, ids, ultima, cuales, notas, importe }) => (
          <li key={clave} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
            <div className="min-w-0 flex-1 basis-64">
              <p className="font-medium">
                {quien ?? 'Sin cajero'}
                {ids.length > 1 && <span className="text-muted-foreground"> · {ids.length} veces</span>}
              </p>
              <p className="break-words">{motivo}</p>
              {cuales.slice(0, A_LA_VISTA).map((cual, lugar) => (
                <p key={ids[lugar]} className="break-words">
                  {cual}
                </p>
              ))}
              {cuales.length > A_LA_VISTA && <p>y {cuales.length - A_LA_VISTA} más</p>}
              {notas.map((nota) => (
                <p key={nota} className="break-words text-muted-foreground">
                  “{nota}”
                </p>
              ))}
              <p className="text-xs text-muted-foreground">{formatearFecha(ultima, 'momento')}</p>
            </div>
            {importe !== null && <strong className="tabular-nums">{formatearMoneda(importe)}</strong>}
            <Button variant="outline" ocupado={revisando === clave} onClick={() => revisar(clave, ids)}>
              Marcar como {ids.length === 1 ? 'revisada' : 'revisadas'}
            </Button>
          </li>
        ))}
      </ul>
    </Seccion>
  )
}
