import { BotonCopiar } from '@/builder/dominios/BotonCopiar.tsx'
import type { RegistroDns } from '@/builder/dominios/DominioSitio.ts'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface TablaRegistrosDnsProps {
  readonly registros: readonly RegistroDns[]
  readonly tituloValor?: string
}

/** Records as they are typed into a provider's panel. */
export function TablaRegistrosDns({ registros, tituloValor = 'Valor / Destino' }: TablaRegistrosDnsProps) {
  return (
    <Tabla>
      <thead>
        <tr>
          <CeldaTitulo>Tipo</CeldaTitulo>
          <CeldaTitulo>Nombre / Host</CeldaTitulo>
          <CeldaTitulo>{tituloValor}</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {registros.map(({ tipo, nombre, valor }) => (
          <Fila key={`${tipo} ${nombre}`}>
            <Celda className="font-medium">{tipo}</Celda>
            {[nombre, valor].map((texto, i) => (
              <Celda key={i === 0 ? 'nombre' : 'valor'}>
                <span className="flex items-center justify-between gap-1 font-mono text-[0.8125rem]">
                  <span className={i === 0 ? 'whitespace-nowrap' : 'min-w-32 break-all'}>{texto}</span>
                  <BotonCopiar valor={texto} />
                </span>
              </Celda>
            ))}
          </Fila>
        ))}
      </tbody>
    </Tabla>
  )
}
