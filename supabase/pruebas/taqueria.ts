import type { SupabaseClient } from '@supabase/supabase-js'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

const id = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`

/** A small house that sells for round amounts. Its tacos take two tortillas each, of which every fifth breaks. */
export const casa = {
  empresa: id(1),
  centro: id(11),
  mesa: id(21),
  otraMesa: id(22),
  platos: id(31),
  bebidas: id(32),
  taco: id(41),
  agua: id(42),
  torta: id(43),
  pierna: id(44),
  tortilla: id(51),
  pin: '482915',
} as const

const empleos = {
  admin: 'admin',
  encargado: 'encargado',
  cajero: 'cajero',
  otroCajero: 'cajero',
  mesero: 'mesero',
  vecino: 'admin',
  cocinero: 'cocinero',
  telefonista: 'call_center',
} as const
export type Persona = keyof typeof empleos

export interface Taqueria {
  readonly servidor: ServidorDePrueba
  /** Ids of the accounts; `vecino` runs another restaurant. */
  readonly cuentas: Readonly<Record<Persona, string>>
  /** Calls a function the way the screens do. A refusal is thrown. */
  llamar<T = unknown>(quien: Persona, funcion: string, argumentos: object): Promise<T>
  /** Opens a cash session. */
  abrirCaja(quien: Persona): Promise<string>
  cerrar(): Promise<void>
}

/**
 * Where the date is not that of UTC, whatever the hour, and midnight is more than an hour away: what may be done to the
 * sales of today, may be done until a test ends.
 */
function zonaDeOtroDia(): string {
  // These zones count the hours towards Greenwich: the first is twelve hours behind it, the second fourteen ahead.
  return new Date().getUTCHours() < 11 ? 'Etc/GMT+12' : 'Etc/GMT-14'
}

/** `sitio` is the platform's public address, under which the restaurants have theirs. */
export async function abrirTaqueria(sitio?: URL): Promise<Taqueria> {
  const servidor = await abrirServidorDePrueba('supabase', { ajustes: { sitio } })
  const nombres = Object.keys(empleos) as Persona[]
  const cuentas = Object.fromEntries(nombres.map((nombre, i) => [nombre, id(101 + i)])) as Record<
    Persona,
    string
  >
  const [ajena, sucursalAjena] = [id(2), id(12)]
  const { empresa, centro } = casa
  const gente = nombres.map((nombre) => {
    const [suya, sucursal] = nombre === 'vecino' ? [ajena, sucursalAjena] : [empresa, centro]
    return `insert into auth.users (id, email) values ('${cuentas[nombre]}', '${nombre}@prueba.test');
      insert into profiles (user_id, company_id) values ('${cuentas[nombre]}', '${suya}');
      insert into user_roles values ('${cuentas[nombre]}', '${suya}', '${empleos[nombre]}');
      insert into user_branches values ('${cuentas[nombre]}', '${sucursal}');`
  })
  await servidor.base.ejecutar(`
    insert into companies (id, slug, name) values ('${empresa}', 'una', 'Una'), ('${ajena}', 'ajena', 'Ajena');
    insert into branches (id, company_id, name, slug) values
      ('${centro}', '${empresa}', 'Centro', 'centro'), ('${sucursalAjena}', '${ajena}', 'Ajena', 'ajena');
    update companies set timezone = 'UTC';
    update branches set timezone = '${zonaDeOtroDia()}';
    update business_settings set delivery_fee = 40, web_open_time = '00:00', web_close_time = '23:59';
    ${gente.join('\n')}
    insert into restaurant_tables (id, branch_id, table_number) values
      ('${casa.mesa}', '${centro}', 1), ('${casa.otraMesa}', '${centro}', 2);
    insert into categories (id, company_id, name) values
      ('${casa.platos}', '${empresa}', 'Platos'), ('${casa.bebidas}', '${empresa}', 'Bebidas');
    insert into products (id, company_id, category_id, name, price) values
      ('${casa.taco}', '${empresa}', '${casa.platos}', 'Taco', 100),
      ('${casa.torta}', '${empresa}', '${casa.platos}', 'Torta', 90),
      ('${casa.agua}', '${empresa}', '${casa.bebidas}', 'Agua', 40);
    insert into product_proteins (id, company_id, product_id, name, price)
      values ('${casa.pierna}', '${empresa}', '${casa.torta}', 'Pierna', 120);
    insert into ingredients (id, company_id, name, unit, yield_factor)
      values ('${casa.tortilla}', '${empresa}', 'Tortilla', 'pza', 0.8);
    insert into ingredients (company_id, name)
      select '${empresa}', unnest('{Pastor,Cebolla,Cilantro,Salsa}'::text[]);
    insert into product_recipes (company_id, product_id, ingredient_id, quantity)
      select '${empresa}', '${casa.taco}', id, 2 from ingredients;`)

  const clientes = new Map<Persona, SupabaseClient>()
  for (const nombre of nombres) {
    clientes.set(nombre, servidor.cliente(await servidor.token(cuentas[nombre])))
  }
  async function llamar<T>(quien: Persona, funcion: string, argumentos: object): Promise<T> {
    const respuesta = await clientes.get(quien)?.rpc(funcion, argumentos)
    if (respuesta?.error) throw Object.assign(new Error(respuesta.error.message), respuesta.error)
    return respuesta?.data
  }
  await llamar('admin', 'set_pin_cancelacion', { p_branch: centro, p_pin: casa.pin })
  return {
    servidor,
    cuentas,
    llamar,
    async abrirCaja(quien) {
      const [caja] = await servidor.base.consultar<{ id: string }>(
        `insert into cash_register_sessions (user_id, branch_id, opening_balance) values ($1, $2, 500) returning id`,
        [cuentas[quien], centro],
      )
      return caja?.id ?? ''
    },
    cerrar: () => servidor.cerrar(),
  }
}
