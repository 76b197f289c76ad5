/** The demo shop's town: places that its customers live at, as the geocoder knows them. */
export type Place = { name: string; pincode: string; lat: number; lng: number };

export const CITY = 'Pune';

export const SHOP_PLACE: Place = {
  name: 'Laxmi Road, Narayan Peth',
  pincode: '411030',
  lat: 18.5145,
  lng: 73.8512,
};

export const PLACES: Place[] = [
  { name: 'Laxmi Road, Sadashiv Peth', pincode: '411030', lat: 18.5129, lng: 73.8478 },
  { name: 'FC Road, Shivajinagar', pincode: '411005', lat: 18.5236, lng: 73.8413 },
  { name: 'Karve Nagar, near Vandevi Mandir', pincode: '411052', lat: 18.4925, lng: 73.8196 },
  { name: 'Aundh, ITI Road', pincode: '411007', lat: 18.5593, lng: 73.814 },
  { name: 'MG Road, Camp', pincode: '411001', lat: 18.5167, lng: 73.8791 },
  { name: 'Bibwewadi, Swami Vivekanand Marg', pincode: '411037', lat: 18.4735, lng: 73.864 },
];
