import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { AvisoPredeterminado, FECHA_AVISO_PREDETERMINADO } from '@/site/informacion/AvisoPredeterminado.tsx'
import { EncabezadoPagina } from '@/site/informacion/EncabezadoPagina.tsx'
import { hayContacto, ListaContacto } from '@/site/informacion/ListaContacto.tsx'
import { useContacto } from '@/site/informacion/useContacto.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'
import { TextoContenido } from '@/site/texto/TextoContenido.tsx'

/** What becomes of a customer's data: the restaurant's own notice, or one that holds for all. */
export default function Privacidad() {
  useSeo(seoDePagina('/privacidad'))
  const { content, isLoading } = useContenidoEmpresa()
  const contacto = useContacto()
  const propio = textoDe(content.privacy?.body)
  const fecha = propio ? (textoDe(content.privacy?.updated_label) ?? '—') : FECHA_AVISO_PREDETERMINADO
  return (
    <div className="sitio sitio-resplandor min-h-dvh">
      <EncabezadoPagina
        angosto
        titulo="Aviso de Privacidad"
        texto={isLoading ? undefined : `Última actualización: ${fecha}`}
      />
      <Contenedor angosto className="pb-16">
        {propio && (
          <>
            <TextoContenido texto={propio} className="text-base" />
            {hayContacto(contacto) && (
              <section className="mt-10">
                <h2 className="sitio-h text-lg">Contacto</h2>
                <ListaContacto contacto={contacto} />
              </section>
            )}
          </>
        )}
        {!propio && !isLoading && <AvisoPredeterminado contacto={contacto} />}
      </Contenedor>
    </div>
  )
}
