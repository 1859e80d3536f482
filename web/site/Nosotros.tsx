import { ArrowRight, ChefHat, HandHeart, Leaf, UsersRound } from 'lucide-react'
import { Link } from 'react-router'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { ItemEscalonado, RevelarEscalonado } from '@/core/movimiento/RevelarEscalonado.tsx'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { listaDe, textoDe } from '@/site/documento/camposDeDatos.ts'
import { EncabezadoPagina } from '@/site/informacion/EncabezadoPagina.tsx'
import { useContacto } from '@/site/informacion/useContacto.ts'
import { VALORES_NOSOTROS } from '@/site/informacion/valoresNosotros.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'
import { TextoContenido } from '@/site/texto/TextoContenido.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const ICONOS = [UsersRound, ChefHat, HandHeart, Leaf] as const

/** Who the restaurant's people are, in their own words. */
export default function Nosotros() {
  useSeo(seoDePagina('/nosotros'))
  const { company } = useTenant()
  const { ciudad } = useContacto()
  const { about } = useContenidoEmpresa().content
  const texto = textoDe(about?.body)
  const propios = listaDe(about?.values)
  const valores = propios.length > 0 ? propios : VALORES_NOSOTROS
  return (
    <div className="sitio sitio-resplandor min-h-dvh">
      <EncabezadoPagina
        titulo={textoDe(about?.title) ?? (company?.name || 'Nosotros')}
        texto={textoDe(about?.subtitle) ?? `Una mesa donde todos caben${ciudad && ` en ${ciudad}`}.`}
      />
      <Contenedor className="pb-16">
        {texto && <TextoContenido texto={texto} className="max-w-2xl text-base" />}
        <h2 className="sitio-h mt-12 text-2xl first:mt-0">Lo que nos caracteriza</h2>
        <RevelarEscalonado
          className={unirClases(
            'mt-6 grid gap-4 sm:grid-cols-2 md:gap-6',
            valores.length % 3 === 0 && 'lg:grid-cols-3',
          )}
        >
          {valores.map((valor, lugar) => {
            const Icono = ICONOS[lugar % ICONOS.length] ?? UsersRound
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same, and they never move.
              <ItemEscalonado key={lugar} className="sitio-tarjeta flex gap-4 p-5 sm:p-6">
                <span className="sitio-icono shrink-0">
                  <Icono aria-hidden className="size-6" strokeWidth={1.75} />
                </span>
                <div className="min-w-0">
                  <h3 className="sitio-h sitio-h-tarjeta">{textoDe(valor.title)}</h3>
                  <p className="sitio-texto mt-1 text-pretty">{textoDe(valor.text)}</p>
                </div>
              </ItemEscalonado>
            )
          })}
        </RevelarEscalonado>
        <Link to="/menu" className="sitio-btn sitio-btn-primario mt-10">
          Ven a probarnos
          <ArrowRight aria-hidden className="sitio-flecha" />
        </Link>
      </Contenedor>
    </div>
  )
}
