import { Lock } from 'lucide-react'
import { useState } from 'react'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { cerrarMes } from '@/finance/inversion/cerrarMes.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface CierreDeMesProps {
  readonly sucursal: string
  readonly hoy: string
  /** The closed months, each by its first day. */
  readonly cerrados: readonly string[]
}

export function CierreDeMes({ sucursal, hoy, cerrados }: CierreDeMesProps) {
  const esAdmin = useAuth().role === 'admin'
  const [, ...meses] = ultimosMeses(13, fechaDeTexto(hoy)).map((mes) => `${mes}-01`)
  const [mes, setMes] = useState(meses[0] ?? '')
  const { ocupado, escribir } = useEscritura()
  const cambiar = (cerrar: boolean) =>
    void escribir(() => cerrarMes(sucursal, mes, cerrar), cerrar ? 'Mes cerrado' : 'Mes reabierto')

  return (
    <div className="lg:col-span-2">
      <Seccion
        titulo="Cierre de mes"
        descripcion="Al cerrar, los números del mes quedan fijos para los inversionistas. Si después corriges algo, reabre y vuelve a cerrar."
      >
        {cerrados.length === 0 ? (
          <p className="text-sm text-muted-foreground">Ningún mes cerrado todavía.</p>
        ) : (
          <ul className="flex flex-wrap gap-2">
            {cerrados.map((cerrado) => (
              <li key={cerrado}>
                <Insignia tono="exito">
                  <Lock aria-hidden />
                  {nombreDeMes(cerrado)}
                </Insignia>
              </li>
            ))}
          </ul>
        )}
        {esAdmin && (
          <div className="flex flex-wrap gap-2">
            <Selector
              aria-label="Mes"
              valor={mes}
              onCambio={setMes}
              opciones={meses.map((valor) => ({ valor, etiqueta: nombreDeMes(valor) }))}
              className="w-48 max-sm:w-full"
            />
            <Button ocupado={ocupado} onClick={() => cambiar(true)}>
              Cerrar mes
            </Button>
            <Button variant="outline" disabled={ocupado} onClick={() => cambiar(false)}>
              Reabrir
            </Button>
          </div>
        )}
      </Seccion>
    </div>
  )
}
