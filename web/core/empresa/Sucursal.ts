/** A branch as the staff member who works in it sees it. */
export interface Sucursal {
  id: string
  name: string
  slug: string
  timezone: string | null
  is_active: boolean
  whatsapp: string | null
  address: string | null
  phone: string | null
  lat: number | null
  lng: number | null
  company_id?: string
}
