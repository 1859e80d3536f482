import { Bell, ChefHat, Globe, ListChecks, type LucideIcon, Package, PackageX, Truck } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { antiguedadCorta } from '@/core/marco/avisos/antiguedadCorta.ts'
import { BotonConCuenta } from '@/core/marco/avisos/BotonConCuenta.tsx'
import { useAvisos } from '@/core/marco/avisos/useAvisos.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

/** What needs the restaurant's administrator, from whatever screen is open. */
export function CentroAvisos() {
  const { role } = useAuth()
  return role === 'admin' ? <Campana /> : null
}

function Campana() {
  const { currentBranchId } = useBranch()
  const { company } = useTenant()
  const avisos = useAvisos(currentBranchId, company?.id ?? null)
  const { agotadas, bajas, pedidos, sinVer, checklists, dominios } = avisos
  const criticas = agotadas.length + bajas.length + (pedidos?.cuantos ?? 0) + (sinVer?.cuantos ?? 0)
  const operativas = (checklists?.cuantos ?? 0) + dominios.length
  const total = criticas + operativas

  const [abierto, setAbierto] = useState(false)
  const irA = useIrA()
  function ir(ruta: string) {
    setAbierto(false)
    void irA(ruta)
  }

  return (
    <Emergente open={abierto} onOpenChange={setAbierto}>
      <EmergenteDisparador asChild>
        <BotonConCuenta icono={Bell} nombre="Notificaciones" cuenta={total} urgente={criticas > 0} />
      </EmergenteDisparador>
      <EmergenteContenido aria-label="Notificaciones" className="p-0">
        <div className="flex h-12 items-center justify-between border-b px-4">
          <h2 className="text-sm font-semibold">Notificaciones</h2>
          {total > 0 && (
            <Insignia tono={criticas > 0 ? 'peligro' : 'neutro'}>{cuantos(total, 'alerta')}</Insignia>
          )}
        </div>
        {total === 0 ? (
          <SinAvisos lectura={avisos.lectura} />
        ) : (
          <div className="max-h-80 divide-y overflow-y-auto overscroll-contain">
            {criticas > 0 && (
              <Seccion titulo={`Críticas (${criticas})`} punto="bg-destructive">
                {sinVer && (
                  <Aviso
                    icono={ChefHat}
                    titulo={`${cuantos(sinVer.cuantos, 'pedido')} que la cocina no ha visto`}
                    texto={`Más antiguo: ${antiguedadCorta(sinVer.desde)}. Avisa a la cocina y revisa su internet.`}
                    alElegir={() => ir('/pos/caja')}
                  />
                )}
                {agotadas.map(({ id, nombre }) => (
                  <Aviso
                    key={id}
                    icono={PackageX}
                    titulo={nombre}
                    texto="Sin existencias"
                    alElegir={() => ir('/pos/inventario')}
                  />
                ))}
                {bajas.map(({ id, nombre, cantidad, unidad, minimo }) => (
                  <Aviso
                    key={id}
                    icono={Package}
                    titulo={nombre}
                    texto={`Stock bajo: ${cantidad} ${unidad} (mín: ${minimo})`}
                    alElegir={() => ir('/pos/inventario')}
                  />
                ))}
                {pedidos && (
                  <Aviso
                    icono={Truck}
                    titulo={`${cuantos(pedidos.cuantos, 'pedido')} sin repartidor`}
                    texto={`Más antiguo: ${antiguedadCorta(pedidos.desde)}`}
                    alElegir={() => ir('/pos/caja')}
                  />
                )}
              </Seccion>
            )}
            {operativas > 0 && (
              <Seccion titulo={`Operativas (${operativas})`} punto="bg-amber-500">
                {dominios.length > 0 && (
                  <Aviso
                    icono={Globe}
                    titulo="¡Tu dominio ya está activo!"
                    texto={`${unirConY(dominios)} ya ${dominios.length === 1 ? 'muestra' : 'muestran'} tu sitio`}
                    alElegir={() => {
                      avisos.marcarDominiosComoVistos()
                      ir('/pos/sitio-web?tab=dominio')
                    }}
                  />
                )}
                {checklists && (
                  <Aviso
                    icono={ListChecks}
                    titulo={cuantos(checklists.cuantos, 'checklist vencido', 'checklists vencidos')}
                    texto={`${checklists.nombre} - ${checklists.responsable}`}
                    alElegir={() => ir('/pos/checklists')}
                  />
                )}
              </Seccion>
            )}
          </div>
        )}
      </EmergenteContenido>
    </Emergente>
  )
}

const textosSinAvisos = {
  leyendo: 'Buscando alertas…',
  incompleta: 'No se pudieron leer todas las alertas. Revisa tu conexión.',
  completa: 'Sin alertas pendientes',
}

function SinAvisos({ lectura }: { readonly lectura: keyof typeof textosSinAvisos }) {
  return (
    <div className="grid justify-items-center gap-2 px-6 py-10 text-center text-sm text-muted-foreground">
      <Bell aria-hidden className="size-8 opacity-40" strokeWidth={1.5} />
      <p role="status">{textosSinAvisos[lectura]}</p>
    </div>
  )
}

interface SeccionProps {
  readonly titulo: string
  readonly punto: string
  readonly children: ReactNode
}

function Seccion({ titulo, punto, children }: SeccionProps) {
  return (
    <section className="p-1.5">
      <h3 className="flex items-center gap-2 px-2.5 pt-2 pb-1 font-sans text-xs font-medium tracking-normal text-muted-foreground">
        <span aria-hidden className={`size-2 rounded-full ${punto}`} />
        {titulo}
      </h3>
      <ul>{children}</ul>
    </section>
  )
}

interface AvisoProps {
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string
  readonly alElegir: () => void
}

function Aviso({ icono: Icono, titulo, texto, alElegir }: AvisoProps) {
  return (
    <li>
      <button
        type="button"
        onClick={alElegir}
        className="flex w-full items-start gap-3 rounded-md px-2.5 py-2 text-left text-sm hover:bg-accent"
      >
        <Icono aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
        <span className="min-w-0">
          <span className="block font-medium break-words">{titulo}</span>
          <span className="block text-xs break-words text-muted-foreground">{texto}</span>
        </span>
      </button>
    </li>
  )
}
