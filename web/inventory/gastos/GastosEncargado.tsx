import { CirclePlus, ReceiptText } from 'lucide-react'
import { useRef, useState } from 'react'
import { esPdf, urlFirmadaEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { DialogoGasto } from '@/inventory/gastos/DialogoGasto.tsx'
import { CUBO_DE_GASTOS, categoriasGasto, leerGastos } from '@/inventory/gastos/Gasto.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { TRAMO, VerMas } from '@/ui/usePorTramos.tsx'

/**
 * What the branch has paid, whoever wrote it down. The list may go back for years, so nothing is read until somebody
 * looks.
 */
export function GastosEncargado({ branchId }: { readonly branchId: string | null }) {
  const limite = useRef(TRAMO)
  const {
    datos,
    falla,
    cargar: cargarGastosEncargado,
  } = useLectura({
    clave: ['encargado-gastos', branchId],
    leer: () => leerGastos(branchId ?? '', limite.current),
    alFallar: 'No se pudieron leer los gastos',
    activa: branchId !== null,
  })
  useRealtimeSubscription(['expenses'], cargarGastosEncargado, 'encargado-gastos-realtime', {
    filtro: filtroSucursal(branchId),
    activo: branchId !== null,
  })
  const [abierto, setAbierto] = useState(false)
  const [evidencia, setEvidencia] = useState<string | null>(null)

  async function verEvidenciaGasto(referencia: string): Promise<void> {
    // Opened before the address is known: a window that opens later would be blocked as an advertisement.
    const ventana = esPdf(referencia) ? window.open('', '_blank') : null
    const url = await urlFirmadaEvidencia(CUBO_DE_GASTOS, referencia)
    if (!url) {
      ventana?.close()
      return avisar.error('No se pudo abrir la evidencia')
    }
    if (ventana) ventana.location.href = url
    else setEvidencia(url)
  }

  const { gastos, cuantos = 0, total } = datos ?? {}
  return (
    <Seccion
      titulo={
        <>
          <CirclePlus aria-hidden className="size-5 text-enfasis" />
          Registro de Gastos
        </>
      }
      descripcion={`Total registrado: ${total === undefined ? '—' : formatearImporte(total)}`}
      accion={
        <Button disabled={!branchId} onClick={() => setAbierto(true)} className="max-sm:w-full">
          Nuevo Gasto
        </Button>
      }
    >
      <AvisoDeLectura falla={falla} />
      {!gastos ? (
        <EsqueletoLista />
      ) : gastos.length === 0 ? (
        <EstadoVacio icono={ReceiptText} titulo="No hay gastos registrados" />
      ) : (
        <Tabla>
          <thead>
            <tr>
              <CeldaTitulo className="@max-md:hidden">Fecha</CeldaTitulo>
              <CeldaTitulo>Nombre</CeldaTitulo>
              <CeldaTitulo className="text-right">Monto</CeldaTitulo>
              <CeldaTitulo className="@max-2xl:hidden">Categoría</CeldaTitulo>
              <CeldaTitulo>Evidencia</CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {gastos.map(({ id, expense_date, name, amount, category, evidence_url }) => (
              <Fila key={id}>
                <Celda className="whitespace-nowrap text-muted-foreground @max-md:hidden">
                  {fechaDeGasto(expense_date)}
                </Celda>
                <Celda className="font-medium">
                  {name}
                  <span className="block text-xs font-normal text-muted-foreground @md:hidden">
                    {fechaDeGasto(expense_date)}
                  </span>
                </Celda>
                <Celda className="text-right whitespace-nowrap">{formatearImporte(amount)}</Celda>
                <Celda className="@max-2xl:hidden">
                  {categoriasGasto.find(({ valor }) => valor === category)?.etiqueta ?? (category || '-')}
                </Celda>
                <Celda className="py-1.5">
                  {evidence_url ? (
                    <Button
                      variant="outline"
                      size="sm"
                      aria-label={`Ver la evidencia de ${name}`}
                      onClick={() => void verEvidenciaGasto(evidence_url)}
                      className="pointer-coarse:h-11"
                    >
                      Ver
                    </Button>
                  ) : (
                    '-'
                  )}
                </Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      )}
      <VerMas
        faltan={cuantos - (gastos?.length ?? cuantos)}
        onVer={() => {
          limite.current += TRAMO
          void cargarGastosEncargado()
        }}
      />
      {abierto && branchId && (
        <DialogoGasto
          branchId={branchId}
          onGuardado={() => void cargarGastosEncargado()}
          onCerrar={() => setAbierto(false)}
        />
      )}
      {evidencia && (
        <Dialogo abierto ancho="grande" titulo="Evidencia del Gasto" onCambio={() => setEvidencia(null)}>
          <img src={evidencia} alt="Evidencia" className="mx-auto max-h-[70dvh] rounded-lg" />
        </Dialogo>
      )}
    </Seccion>
  )
}

function fechaDeGasto(fecha: string): string {
  return formatearFecha(fecha, { day: '2-digit', month: 'short', year: 'numeric', timeZone: undefined })
}
